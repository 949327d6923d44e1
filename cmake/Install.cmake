# cmake --install build --prefix /usr: the program in a folder of its own, with all that it looks for beside itself, and
# its entry in the desktop's menu. Where there is none, the program writes one for the user who starts it.
set(home lib/kestrava)
install(TARGETS Kestrava vst-probe base kernel common geometry media devices discs windows raster drawing story uikit
  OrvanAVU OrvanUI OrvanBurnUI KestravaApp DESTINATION ${home})
foreach(folder Fills howto menus pictures pictures-doubled translations)
  install(DIRECTORY ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/${folder} DESTINATION ${home} OPTIONAL)
endforeach()
install(CODE "
  set(programs \"\$ENV{DESTDIR}\${CMAKE_INSTALL_PREFIX}/bin\")
  file(MAKE_DIRECTORY \"\${programs}\")
  file(CREATE_LINK ../${home}/Kestrava \"\${programs}/kestrava\" SYMBOLIC)")
install(FILES app/shell/desktop/kestrava-document.desktop DESTINATION share/applications)
install(FILES app/shell/desktop/kestrava-document.xml DESTINATION share/mime/packages)
install(FILES app/shell/pictures/kestrava.svg DESTINATION share/icons/hicolor/scalable/apps)
# Desktops look for programs and kinds of files in indexes. A package leaves these to the system that installs it.
install(CODE "
  if(\"\$ENV{DESTDIR}\" STREQUAL \"\")
    execute_process(COMMAND update-mime-database \"\${CMAKE_INSTALL_PREFIX}/share/mime\")
    execute_process(COMMAND update-desktop-database \"\${CMAKE_INSTALL_PREFIX}/share/applications\")
  endif()")
