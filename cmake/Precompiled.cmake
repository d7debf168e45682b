# Standard headers are compiled once for all worktrees, outside them: CMake's own precompiled headers carry the
# worktree's path, and ccache then shares nothing. Our own headers stay out. Include this after all compile options.

# precompile(VARIABLE header ...) sets the variable to the options with which every file has these headers without naming
# them: precompiled with Clang, and merely included with other compilers.
function(precompile variable)
  list(TRANSFORM ARGN PREPEND "-include " OUTPUT_VARIABLE includes)
  string(JOIN " " includes ${includes})
  if(NOT CMAKE_CXX_COMPILER_ID STREQUAL Clang)
    set(${variable} "SHELL:${includes}" PARENT_SCOPE)
    return()
  endif()
  list(TRANSFORM ARGN REPLACE "(.+)" "#include <\\1>\n")
  string(JOIN "" text ${ARGN})
  string(TOUPPER ${CMAKE_BUILD_TYPE} type)
  separate_arguments(flags UNIX_COMMAND "${CMAKE_CXX_FLAGS} ${CMAKE_CXX_FLAGS_${type}} -std=gnu++20")
  if(text MATCHES gtest)
    list(APPEND flags -DGTEST_HAS_PTHREAD=1)
  endif()
  get_directory_property(options COMPILE_OPTIONS)
  list(FILTER options EXCLUDE REGEX "^(-W|-ffile-prefix-map|\\$<)")

  # The system's headers change with its upgrades, and Clang then refuses what was made of the old ones.
  separate_arguments(includes UNIX_COMMAND "${includes}")
  execute_process(COMMAND_ERROR_IS_FATAL ANY OUTPUT_VARIABLE files
    COMMAND ${CMAKE_CXX_COMPILER} ${flags} ${options} ${includes} -M -x c++ /dev/null)
  string(REGEX MATCHALL "/[^ \\\n]+" files "${files}")
  set(contents)
  foreach(file IN LISTS files)
    file(SHA1 ${file} content)
    string(APPEND contents ${content})
  endforeach()

  string(SHA1 key "${CMAKE_CXX_COMPILER_VERSION} ${flags} ${options} ${text} ${contents}")
  set(header ${BRELVANDOR_CACHE}/${key}.h)
  file(LOCK ${header}.lock GUARD FUNCTION)
  if(NOT EXISTS ${header}.pch)
    file(WRITE ${header} "${text}")
    execute_process(COMMAND_ERROR_IS_FATAL ANY COMMAND ${CMAKE_CXX_COMPILER} ${flags} ${options}
      -fpch-instantiate-templates -Xclang -fno-pch-timestamp -x c++-header ${header} -o ${header}.pch)
  endif()
  set(${variable} "SHELL:-include-pch \"${header}.pch\"" PARENT_SCOPE)
endfunction()

set(standard_headers algorithm array atomic bit chrono cmath cstdint cstdio cstdlib cstring deque filesystem functional
  future map memory mutex optional set span stdexcept string string_view thread unordered_map utility variant vector)
precompile(precompiled ${standard_headers})
if(BRELVANDOR_TESTS)
  precompile(precompiled_for_tests ${standard_headers} fstream random gtest/gtest.h)
endif()
