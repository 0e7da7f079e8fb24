# "cmake --install build/release --prefix FOLDER". The program finds its modules and resources beside itself,
# so they stay together in lib/kestclient, and bin gets a link.
set(home lib/kestclient)
set(for_everybody
    OWNER_READ OWNER_WRITE OWNER_EXECUTE GROUP_READ GROUP_EXECUTE WORLD_READ WORLD_EXECUTE)
# New folders would follow the umask of who installs, and others could not start the client.
install(CODE "set(for_everybody ${for_everybody})")
install(CODE [[
  foreach(folder IN ITEMS bin lib/kestclient share/applications share/icons/hicolor/256x256/apps)
    set(path "$ENV{DESTDIR}${CMAKE_INSTALL_PREFIX}/${folder}")
    set(missing "")
    while(path AND NOT EXISTS "${path}")
      list(APPEND missing "${path}")
      get_filename_component(path "${path}" DIRECTORY)
    endwhile()
    if(missing)
      file(MAKE_DIRECTORY ${missing})
      file(CHMOD ${missing} PERMISSIONS ${for_everybody})
    endif()
  endforeach()
]])
get_property(targets DIRECTORY PROPERTY BUILDSYSTEM_TARGETS)
foreach(target IN LISTS targets)
  get_target_property(type ${target} TYPE)
  if(type MATCHES "EXECUTABLE|MODULE_LIBRARY|SHARED_LIBRARY")
    # In the build, too: it would keep room for this with empty entries, which mean the current folder.
    set_target_properties(${target} PROPERTIES INSTALL_RPATH "$ORIGIN" BUILD_WITH_INSTALL_RPATH ON)
    install(TARGETS ${target} DESTINATION ${home})
  endif()
endforeach()
install(DIRECTORY resources DESTINATION ${home} DIRECTORY_PERMISSIONS ${for_everybody})
install(FILES resources/images/kestclient@2x.png
    DESTINATION share/icons/hicolor/256x256/apps RENAME kestclient.png)
install(SCRIPT cmake/desktop_entry.cmake)
install(CODE "file(CREATE_LINK ../${home}/kestclient \"\$ENV{DESTDIR}\${CMAKE_INSTALL_PREFIX}/bin/kestclient\" SYMBOLIC)")
