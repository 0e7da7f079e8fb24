# Installs the desktop entry. In one that is there only the paths of the program and its picture are exchanged.
set(entry "$ENV{DESTDIR}${CMAKE_INSTALL_PREFIX}/share/applications/kestclient.desktop")
file(READ "${CMAKE_CURRENT_LIST_DIR}/kestclient.desktop" text)
if(EXISTS "${entry}")
  file(READ "${entry}" text)
endif()
# Where a desktop of this machine reads it, it names the program's place: a new "~/.local/bin" isn't searched before
# the next login. Any other will be copied to other machines.
set(desktop ":$ENV{XDG_DATA_HOME}:$ENV{HOME}/.local/share:$ENV{XDG_DATA_DIRS}:/usr/local/share:/usr/share:")
string(FIND "${desktop}" ":${CMAKE_INSTALL_PREFIX}/share:" place)
if(place GREATER -1)
  set(program "${CMAKE_INSTALL_PREFIX}/bin/kestclient")
  if(program MATCHES " ")
    set(program "\"${program}\"")
  endif()
  # Other commands may stand before the program, such as "env", and folders of its name behind it.
  string(REGEX REPLACE "(\nExec=([^- \n][^ \n]* )*)(\"[^\"\n]*/kestclient\"|([^\" \n]*/)?kestclient) "
      "\\1${program} " text "${text}")
endif()
string(REGEX REPLACE "\nIcon=/[^\n]*/resources/images/kestclient@2x.png\n" "\nIcon=kestclient\n" text "${text}")
message(STATUS "Installing: ${entry}")
file(WRITE "${entry}" "${text}")
file(CHMOD "${entry}" PERMISSIONS OWNER_READ OWNER_WRITE GROUP_READ WORLD_READ)
