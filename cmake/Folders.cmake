# A folder is one library, made of every source file below it. New files are found by themselves.

set(BRELVANDOR_FILES_AT_ONCE 1 CACHE STRING
  "How many neighbouring source files are compiled as one. Their headers, which take most of the time, are then read once.")

# compile_together(VARIABLE INCLUDES) puts neighbours in the list of source files together. INCLUDES is the folder
# from which the library's includes are named.
function(compile_together variable includes)
  if(BRELVANDOR_FILES_AT_ONCE EQUAL 1)
    return()
  endif()
  set(group)
  foreach(source IN LISTS ${variable})
    cmake_path(RELATIVE_PATH source BASE_DIRECTORY ${includes})
    cmake_path(GET source PARENT_PATH folder)
    list(LENGTH group size)
    if(size EQUAL BRELVANDOR_FILES_AT_ONCE OR NOT folder STREQUAL folder_of_group)
      set(group)
      set(folder_of_group ${folder})
      set(file ${CMAKE_CURRENT_BINARY_DIR}/together/${source})
      list(APPEND files ${file})
    endif()
    list(APPEND group "#include \"${source}\"\n")
    set(text_of_${file} ${group})
  endforeach()
  foreach(file IN LISTS files)
    string(JOIN "" text ${text_of_${file}})
    file(CONFIGURE OUTPUT ${file} CONTENT "${text}" @ONLY)
  endforeach()
  set(${variable} ${files} PARENT_SCOPE)
endfunction()

# brelvandor_library(NAME [library ...]) makes the library of the current folder. The libraries named are
# what it stands on: only folders above it in the list of src/CMakeLists.txt.
function(brelvandor_library name)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS *.cpp)
  compile_together(sources ${PROJECT_SOURCE_DIR}/src)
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
