# Run by cmake --install: puts the bundle where hosts look for plug-ins, and the factory presets and the shared library
# where the plug-in looks for them. Without a prefix that is for this user alone.
if(NOT EXISTS ${REVERB_BUNDLE}/manifest.ttl)
  message(FATAL_ERROR "There is nothing to install yet: build the target LV2Bundle first, or start ./run.")
endif()
if(CMAKE_INSTALL_PREFIX MATCHES "^(.*)/\\.local$")
  set(bundles ${CMAKE_MATCH_1}/.lv2)
  set(data $ENV{XDG_DATA_HOME})
else()
  set(bundles ${CMAKE_INSTALL_PREFIX}/lib/lv2)
  # With sudo, root has the umask of a user who may keep everything from others.
  execute_process(COMMAND sh -c "umask 022 && mkdir -p \"$@\"" - $ENV{DESTDIR}${bundles}
    $ENV{DESTDIR}${CMAKE_INSTALL_PREFIX}/share ERROR_QUIET)
endif()
if(NOT data)
  set(data ${CMAKE_INSTALL_PREFIX}/share)
endif()
set(readable OWNER_READ OWNER_WRITE GROUP_READ WORLD_READ)
set(executable ${readable} OWNER_EXECUTE GROUP_EXECUTE WORLD_EXECUTE)
set(permissions FILE_PERMISSIONS ${readable} DIRECTORY_PERMISSIONS ${executable})
file(INSTALL ${REVERB_BUNDLE} DESTINATION ${bundles} ${permissions} PATTERN DialogHelper PERMISSIONS ${executable})
file(INSTALL ${REVERB_SHARED_DATA_DIR}/Quellmark DESTINATION ${data} ${permissions})
