# Compiles a library's sources in groups: together.awk says which go together.
function(compile_together library)
  get_target_property(sources ${library} SOURCES)
  list(FILTER sources INCLUDE REGEX "\\.cpp$")
  execute_process(COMMAND awk -f ${PROJECT_SOURCE_DIR}/cmake/together.awk ${sources}
    OUTPUT_VARIABLE groups COMMAND_ERROR_IS_FATAL ANY)
  string(REGEX MATCHALL "[^\n]+" groups "${groups}")
  foreach(line ${groups})
    string(REGEX MATCH "^([0-9]+) (.+)$" line "${line}")
    set_source_files_properties(${CMAKE_MATCH_2} TARGET_DIRECTORY ${library} PROPERTIES UNITY_GROUP ${CMAKE_MATCH_1})
  endforeach()
  set_target_properties(${library} PROPERTIES UNITY_BUILD ON UNITY_BUILD_MODE GROUP)
  if(library MATCHES "^(OrvanUI|OrvanBurnUI|KestravaApp)$")
    set_target_properties(${library} PROPERTIES UNITY_BUILD_CODE_BEFORE_INCLUDE "#include \"cmake/Namesakes.h\"")
  endif()
  target_compile_options(${library} PRIVATE -Wno-subobject-linkage) # takes what stands in a source for part of a header
endfunction()
