# A folder is one concern: its sources, its tests/ and a CMakeLists.txt that says what it may use.
# Sources are found by themselves; nobody edits a list.

# platform_library(kernel LINKS base PRIVATE Qt6::Gui ...)
#   LINKS    folders of the platform below this one, or libraries, that its headers name
#   PRIVATE  what only its .cpp files use
function(platform_library name)
  cmake_parse_arguments(ARG "" "" "LINKS;PRIVATE" ${ARGN})
  file(GLOB sources CONFIGURE_DEPENDS *.cpp *.h)
  if(NOT sources) # nothing in it yet
    add_library(${name} INTERFACE)
    target_link_libraries(${name} INTERFACE ${ARG_LINKS})
    return()
  endif()
  add_library(${name} SHARED ${sources})
  set_target_properties(${name} PROPERTIES OUTPUT_NAME Orvan-${name} LINKER_LANGUAGE CXX)
  target_include_directories(${name} PUBLIC ${PROJECT_SOURCE_DIR})
  target_link_libraries(${name} PUBLIC Threads::Threads ${ARG_LINKS} PRIVATE ${ARG_PRIVATE})
  folder_tests(LINKS ${name} ${ARG_PRIVATE})
endfunction()

# folder_objects(OrvanAVU foundation PRIVATE ...): the sources of this folder become part of one binary.
function(folder_objects binary)
  cmake_parse_arguments(ARG "" "" "PRIVATE" ${ARGN})
  file(GLOB sources CONFIGURE_DEPENDS *.cpp *.h)
  target_sources(${binary} PRIVATE ${sources})
  target_link_libraries(${binary} PRIVATE ${ARG_PRIVATE})
  folder_tests(LINKS ${binary} ${ARG_PRIVATE})
endfunction()

# One GoogleTest program for the tests/ of the current folder, registered as one test named by its path.
# Each has settings, caches and data of its own (TestHome.cpp): no test touches a developer's.
#   SHARDS   for slow tests: so many parts, registered as FOLDER/1, FOLDER/2, ..., that can run at the same time
function(folder_tests)
  cmake_parse_arguments(ARG "" "SHARDS" "LINKS" ${ARGN})
  file(GLOB tests CONFIGURE_DEPENDS tests/*.cpp tests/*.h)
  if(NOT tests)
    return()
  endif()
  file(RELATIVE_PATH folder ${PROJECT_SOURCE_DIR} ${CMAKE_CURRENT_SOURCE_DIR})
  string(REPLACE "/" "-" program ${folder}-tests)
  add_executable(${program} ${tests} ${PROJECT_SOURCE_DIR}/cmake/TestHome.cpp)
  target_link_libraries(${program} PRIVATE ${ARG_LINKS} GTest::gmock GTest::gtest_main)
  if(EXISTS ${CMAKE_CURRENT_SOURCE_DIR}/tests/data) # else another checkout's compiled tests serve this one too
    target_compile_definitions(${program} PRIVATE TEST_DATA="${CMAKE_CURRENT_SOURCE_DIR}/tests/data")
  endif()
  set(home ${PROJECT_BINARY_DIR}/test-homes/${program})
  file(MAKE_DIRECTORY ${home})
  if(NOT ARG_SHARDS)
    set(ARG_SHARDS 1)
  endif()
  if(KESTRAVA_SANITIZER)
    set(sanitized ";GST_REGISTRY_FORK=no") # GStreamer's helper cannot load plug-ins that are built for a sanitizer
  endif()
  if(KESTRAVA_SANITIZER STREQUAL thread) # it does not see how the teams of OpenMP wait for each other
    string(APPEND sanitized ";OMP_THREAD_LIMIT=1")
  endif()
  foreach(shard RANGE 1 ${ARG_SHARDS})
    set(test ${folder})
    if(ARG_SHARDS GREATER 1)
      string(APPEND test /${shard})
    endif()
    math(EXPR index "${shard} - 1")
    add_test(NAME ${test} COMMAND ${program})
    set_tests_properties(${test} PROPERTIES TIMEOUT 600 WORKING_DIRECTORY ${home} ENVIRONMENT
      "GTEST_TOTAL_SHARDS=${ARG_SHARDS};GTEST_SHARD_INDEX=${index};HOME=${home};LC_ALL=C.UTF-8;LANGUAGE=en;QT_QPA_PLATFORM=offscreen;OMP_WAIT_POLICY=passive;XDG_CONFIG_HOME=${home}/config;XDG_CACHE_HOME=${home}/cache;XDG_DATA_HOME=${home}/data;TSAN_OPTIONS=ignore_noninstrumented_modules=1:die_after_fork=0:suppressions=${PROJECT_SOURCE_DIR}/cmake/tsan.txt;LSAN_OPTIONS=suppressions=${PROJECT_SOURCE_DIR}/cmake/lsan.txt${sanitized}")
  endforeach()
endfunction()

# Adds every folder below the current one that has a CMakeLists.txt.
macro(add_folders)
  file(GLOB lists CONFIGURE_DEPENDS */CMakeLists.txt)
  foreach(list ${lists})
    cmake_path(GET list PARENT_PATH folder)
    add_subdirectory(${folder})
  endforeach()
endmacro()
