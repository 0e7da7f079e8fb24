// The growth rule that the engine's text and byte builders share: twice the need while it is below 4096
// bytes, 4096 bytes more than the need from there on. New bytes are zero.
#pragma once

#include <climits>
#include <cstdlib>
#include <cstring>
#include <new>

inline void resizeZeroed(char*& bytes, int& capacity, int wanted) {
    if (wanted <= capacity) return;
    // realloc moves pages instead of copying them once a text is large
    char* grown = static_cast<char*>(std::realloc(bytes, wanted));
    if (!grown) throw std::bad_alloc();
    std::memset(grown + capacity, 0, wanted - capacity);
    bytes = grown;
    capacity = wanted;
}

inline void growZeroed(char*& bytes, int& capacity, int needed) {
    if (needed < 0 || needed > INT_MAX - 4096) throw std::bad_alloc();
    if (needed > capacity) resizeZeroed(bytes, capacity, needed < 4096 ? needed * 2 : needed + 4096);
}
