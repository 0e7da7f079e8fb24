# Headers of others that many files include are compiled once, in three sets. None of ours is among them, so
# that no change in the client builds a set again.
set(std_headers algorithm array atomic charconv chrono cmath cstdint cstdio cstdlib cstring deque filesystem
    fstream functional map memory mutex optional set span sstream string string_view thread unordered_map
    unordered_set utility variant vector)

# kest_headers(<target> LIBRARIES <library>... HEADERS <header>...)
function(kest_headers name)
  cmake_parse_arguments(SET "" "" "LIBRARIES;HEADERS" ${ARGN})
  file(CONFIGURE OUTPUT ${name}.cpp CONTENT "")
  add_library(${name} OBJECT ${CMAKE_BINARY_DIR}/${name}.cpp)
  target_link_libraries(${name} PRIVATE ${SET_LIBRARIES})
  list(TRANSFORM SET_HEADERS REPLACE ".+" "<\\0>")
  target_precompile_headers(${name} PRIVATE ${SET_HEADERS})
endfunction()

kest_headers(headers_std HEADERS ${std_headers})
kest_headers(headers_test LIBRARIES GTest::gtest HEADERS ${std_headers} gtest/gtest.h)
kest_headers(headers_qt LIBRARIES ${LIBS_platform}
    HEADERS ${std_headers} QCoreApplication QImage QPainter QPainterPath QUrl)
