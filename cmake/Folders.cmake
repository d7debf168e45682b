# A folder is one library, made of every source file below it. New files are found by themselves.

# brelvandor_library(NAME [library ...]) makes the library of the current folder. The libraries named are
# what it stands on: only folders above it in the list of src/CMakeLists.txt.
function(brelvandor_library name)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS *.cpp *.h)
  add_library(${name} STATIC ${sources})
  target_include_directories(${name} PUBLIC ${PROJECT_SOURCE_DIR}/src)
  target_link_libraries(${name} PUBLIC ${ARGN})
endfunction()

# brelvandor_tests(NAME [library ...]) makes one test program of the current folder. Each of its tests runs
# in a process of its own.
function(brelvandor_tests name)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS *.cpp *.h)
  if(NOT sources)
    return()
  endif()
  add_executable(${name} ${sources})
  target_include_directories(${name} PRIVATE ${PROJECT_SOURCE_DIR} ${PROJECT_SOURCE_DIR}/tests)
  target_link_libraries(${name} PRIVATE ${ARGN} test_support GTest::gtest)
  gtest_discover_tests(${name} DISCOVERY_MODE PRE_TEST PROPERTIES TIMEOUT 120)
  # Pictures have to come out right with nothing more than OpenGL ES 2.0 too.
  gtest_discover_tests(${name} DISCOVERY_MODE PRE_TEST TEST_FILTER "*Pictures.*" TEST_PREFIX "Es2."
    PROPERTIES TIMEOUT 120 ENVIRONMENT MESA_GLES_VERSION_OVERRIDE=2.0)
endfunction()
