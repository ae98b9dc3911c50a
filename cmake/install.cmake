# cmake --install: programs, libraries and what lies beside them in one folder, links to the programs where commands are
# looked for, and what the desktop needs to know: menu entries, icons, kinds of files.
include(GNUInstallDirs)
set(home ${CMAKE_INSTALL_LIBDIR}/folvanta)
set(desktop ${CMAKE_SOURCE_DIR}/resources/desktop)
set(pictures ${CMAKE_SOURCE_DIR}/resources/pictures)
set(icons ${CMAKE_INSTALL_DATADIR}/icons/hicolor/scalable)

install(TARGETS fv Clipvane Gaidex scribolt Hoistra RUNTIME DESTINATION ${home} LIBRARY DESTINATION ${home})
foreach(file addresses.dat grammar-rules.tsv phrases.tsv fvcue.txt toolbars.cnf hints.txt)
  install(FILES ${CMAKE_BINARY_DIR}/${file} DESTINATION ${home} OPTIONAL)
endforeach()
install(DIRECTORY ${CMAKE_BINARY_DIR}/samples DESTINATION ${home} USE_SOURCE_PERMISSIONS OPTIONAL)
foreach(program fv Clipvane)
  install(CODE "
    set(folder \"\$ENV{DESTDIR}\${CMAKE_INSTALL_PREFIX}/${CMAKE_INSTALL_BINDIR}\")
    file(MAKE_DIRECTORY \"\${folder}\")
    file(CREATE_LINK ../${home}/${program} \"\${folder}/${program}\" SYMBOLIC)")
endforeach()

install(FILES ${desktop}/folvanta.desktop ${desktop}/clipvane.desktop DESTINATION ${CMAKE_INSTALL_DATADIR}/applications)
install(FILES ${desktop}/folvanta.xml DESTINATION ${CMAKE_INSTALL_DATADIR}/mime/packages)
foreach(drawing folvanta clipvane)
  install(FILES ${pictures}/${drawing}.svg DESTINATION ${icons}/apps)
endforeach()
install(FILES ${pictures}/folvanta.svg DESTINATION ${icons}/mimetypes RENAME application-x-folvanta-publication.svg)
install(FILES ${pictures}/clipvane.svg DESTINATION ${icons}/mimetypes RENAME application-x-varlo-gallery.svg)

# Desktops read lists of all that; a package's own scripts make them where it is only put together here.
install(CODE "
  if(NOT DEFINED ENV{DESTDIR})
    foreach(list \"update-mime-database;mime\" \"update-desktop-database;applications\" \"gtk-update-icon-cache;-qtf;icons/hicolor\")
      list(POP_FRONT list program)
      list(POP_BACK list folder)
      find_program(found_\${program} \${program})
      if(found_\${program})
        execute_process(COMMAND \${found_\${program}} \${list} \"\${CMAKE_INSTALL_PREFIX}/${CMAKE_INSTALL_DATADIR}/\${folder}\")
      endif()
    endforeach()
  endif()")
