# Pictures are SVG files, drawn to PNG when the program is built.

find_program(RSVG_CONVERT rsvg-convert REQUIRED)

# remove_all_but(wanted found...): of the files that earlier builds made, removes those that no source makes any longer.
# Otherwise what still asks for them fails for everybody else only.
function(remove_all_but wanted)
  list(REMOVE_ITEM ARGN ${${wanted}})
  if(ARGN)
    file(REMOVE ${ARGN})
  endif()
endfunction()

# folder_pictures(target): each pictures/NAME.svg of the current folder becomes bin/pictures/FOLDER/NAME.png, and for
# fine screens, with twice the pixels in each direction, bin/pictures-doubled/FOLDER/NAME.png.
function(folder_pictures target)
  file(GLOB drawings CONFIGURE_DEPENDS pictures/*.svg)
  file(RELATIVE_PATH folder ${PROJECT_SOURCE_DIR} ${CMAKE_CURRENT_SOURCE_DIR})
  set(out ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/pictures/${folder})
  set(doubled ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/pictures-doubled/${folder})
  file(MAKE_DIRECTORY ${out} ${doubled})
  foreach(drawing ${drawings})
    cmake_path(GET drawing STEM name)
    add_custom_command(OUTPUT ${out}/${name}.png ${doubled}/${name}.png
      COMMAND ${RSVG_CONVERT} -o ${out}/${name}.png ${drawing}
      COMMAND ${RSVG_CONVERT} -z 2 -o ${doubled}/${name}.png ${drawing}
      DEPENDS ${drawing} VERBATIM)
    list(APPEND pictures ${out}/${name}.png ${doubled}/${name}.png)
  endforeach()
  file(GLOB made ${out}/*.png ${doubled}/*.png)
  remove_all_but(pictures ${made})
  if(pictures)
    string(REPLACE "/" "-" all ${folder}-pictures)
    add_custom_target(${all} DEPENDS ${pictures})
    add_dependencies(${target} ${all})
  endif()
endfunction()

# folder_files(target from to): all that is below FROM in the current folder is copied to bin/TO.
function(folder_files target from to)
  file(GLOB_RECURSE files CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR}/${from} ${from}/*)
  foreach(file ${files})
    set(copy ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/${to}/${file})
    add_custom_command(OUTPUT ${copy} COMMAND ${CMAKE_COMMAND} -E copy ${CMAKE_CURRENT_SOURCE_DIR}/${from}/${file}
      ${copy} DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/${from}/${file} VERBATIM)
    list(APPEND copies ${copy})
  endforeach()
  file(GLOB_RECURSE made ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/${to}/*)
  remove_all_but(copies ${made})
  string(REPLACE "/" "-" all ${to}-files)
  add_custom_target(${all} DEPENDS ${copies})
  add_dependencies(${target} ${all})
endfunction()
