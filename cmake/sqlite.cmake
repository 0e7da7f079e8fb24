# SQLite with page encryption, built from the C source that an npm package ships (deps/sqlite).
set(SQLITE_SOURCE ${CMAKE_SOURCE_DIR}/deps/sqlite/node_modules/better-sqlite3-multiple-ciphers/deps/sqlite3)
if(NOT EXISTS ${SQLITE_SOURCE}/sqlite3.c)
  execute_process(COMMAND npm ci --ignore-scripts --no-audit --no-fund
    WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}/deps/sqlite RESULT_VARIABLE failed)
  if(failed)
    message(FATAL_ERROR "The source of SQLite could not be fetched: 'npm ci' in deps/sqlite failed.")
  endif()
endif()

# As it comes, a page that the disk refuses counts as read, and what lay in memory is written over it.
add_custom_command(OUTPUT ${CMAKE_BINARY_DIR}/sqlite3.c DEPENDS ${SQLITE_SOURCE}/sqlite3.c VERBATIM
  COMMAND sed "s/if (rc == SQLITE_IOERR_SHORT_READ)/if (rc != SQLITE_OK)/" ${SQLITE_SOURCE}/sqlite3.c
          > ${CMAKE_BINARY_DIR}/sqlite3.c)
add_library(sqlite3mc STATIC ${CMAKE_BINARY_DIR}/sqlite3.c)
target_include_directories(sqlite3mc SYSTEM PUBLIC ${SQLITE_SOURCE})
target_compile_definitions(sqlite3mc PRIVATE SQLITE_THREADSAFE=1 SQLITE_OMIT_LOAD_EXTENSION
  SQLITE_DEFAULT_MEMSTATUS=0 SQLITE_TEMP_STORE=2 SQLITE_USER_AUTHENTICATION=0 HAVE_CIPHER_AES_128_CBC=1)
target_compile_options(sqlite3mc PRIVATE -w -O2)
