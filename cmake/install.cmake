# "cmake --install build/release --prefix FOLDER". The program finds its modules and resources beside itself,
# so they stay together in lib/kestclient, and bin gets a link.
set(home lib/kestclient)
get_property(targets DIRECTORY PROPERTY BUILDSYSTEM_TARGETS)
foreach(target IN LISTS targets)
  get_target_property(type ${target} TYPE)
  if(type MATCHES "EXECUTABLE|MODULE_LIBRARY|SHARED_LIBRARY")
    set_target_properties(${target} PROPERTIES INSTALL_RPATH "$ORIGIN")
    install(TARGETS ${target} DESTINATION ${home})
  endif()
endforeach()
install(DIRECTORY resources DESTINATION ${home})
install(FILES resources/images/kestclient@2x.png
    DESTINATION share/icons/hicolor/256x256/apps RENAME kestclient.png)
install(SCRIPT cmake/desktop_entry.cmake)
install(DIRECTORY DESTINATION bin)
install(CODE "file(CREATE_LINK ../${home}/kestclient \"\$ENV{DESTDIR}\${CMAKE_INSTALL_PREFIX}/bin/kestclient\" SYMBOLIC)")
