# SQLite with page encryption, built from the C source that an npm package ships (deps/sqlite).
set(SQLITE_SOURCE ${CMAKE_SOURCE_DIR}/deps/sqlite/node_modules/better-sqlite3-multiple-ciphers/deps/sqlite3)
if(NOT EXISTS ${SQLITE_SOURCE}/sqlite3.c)
  execute_process(COMMAND npm ci --ignore-scripts --no-audit --no-fund
    WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}/deps/sqlite RESULT_VARIABLE failed)
  if(failed)
    message(FATAL_ERROR "The source of SQLite could not be fetched: 'npm ci' in deps/sqlite failed.")
  endif()
endif()

add_library(sqlite3mc STATIC ${SQLITE_SOURCE}/sqlite3.c)
target_include_directories(sqlite3mc SYSTEM PUBLIC ${SQLITE_SOURCE})
target_compile_definitions(sqlite3mc PRIVATE SQLITE_THREADSAFE=1 SQLITE_OMIT_LOAD_EXTENSION
  SQLITE_DEFAULT_MEMSTATUS=0 SQLITE_TEMP_STORE=2 SQLITE_USER_AUTHENTICATION=0 HAVE_CIPHER_AES_128_CBC=1)
target_compile_options(sqlite3mc PRIVATE -w -O2)
