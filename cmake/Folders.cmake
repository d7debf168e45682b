# A folder is one library, made of every source file below it. New files are found by themselves.

# brelvandor_library(NAME [library ...]) makes the library of the current folder. The libraries named are
# what it stands on: only folders above it in the list of src/CMakeLists.txt.
function(brelvandor_library name)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS *.cpp)
  add_library(${name} STATIC ${sources})
  target_include_directories(${name} PUBLIC ${PROJECT_SOURCE_DIR}/src)
  target_link_libraries(${name} PUBLIC ${ARGN})
  target_compile_options(${name} PRIVATE ${precompiled})
endfunction()

# brelvandor_tests(FOLDER [library ...]) makes one test program of a folder of tests/: engine/models becomes
# engine_models_tests. Each of its tests runs in a process of its own, and has the folder as its label.
function(brelvandor_tests folder)
  string(REPLACE / _ name ${folder}_tests)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/tests/${folder}/*.cpp)
  add_executable(${name} ${sources})
  set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/tests)
  target_link_libraries(${name} PRIVATE ${ARGN} test_support GTest::gtest)
  target_compile_options(${name} PRIVATE ${precompiled_for_tests})
  set(discovery DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 60)
  # Only what hangs takes this long, also on a busy machine.
  set(properties TIMEOUT 900 LABELS ${folder})
  gtest_discover_tests(${name} ${discovery} PROPERTIES ${properties})
  # Pictures have to come out right with nothing more than OpenGL ES 2.0 too.
  gtest_discover_tests(${name} ${discovery} TEST_FILTER "*Pictures.*" TEST_PREFIX "Es2."
    PROPERTIES ${properties} ENVIRONMENT MESA_GLES_VERSION_OVERRIDE=2.0)
  # The game's screens have to fit displays of 4:3 and 21:9 too.
  if(folder MATCHES ^game/)
    gtest_discover_tests(${name} ${discovery} TEST_FILTER "*Screens.*" TEST_PREFIX "Narrow."
      PROPERTIES ${properties} ENVIRONMENT BRELVANDOR_SCREEN_WIDTH=720)
    gtest_discover_tests(${name} ${discovery} TEST_FILTER "*Screens.*" TEST_PREFIX "Wide."
      PROPERTIES ${properties} ENVIRONMENT BRELVANDOR_SCREEN_WIDTH=1260)
  endif()
endfunction()
