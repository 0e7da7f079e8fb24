// Qt 6.4 hands its sounds to PulseAudio by two functions. When one of them fails, as the sound server has
// gone, Qt keeps the lock on its connection, and whoever asks for a sound next waits for good. As part of
// this module it finds the two below first: what the server doesn't take is lost, and counts as written.
#include <dlfcn.h>

#include <algorithm>
#include <cstddef>
#include <cstdint>

struct pa_stream;

namespace {

alignas(std::max_align_t) thread_local char nowhere[4096];

template <typename Function>
Function* next(Function*, const char* name) {
    return reinterpret_cast<Function*>(dlsym(RTLD_NEXT, name));
}

}  // namespace

extern "C" int pa_stream_begin_write(pa_stream* stream, void** room, size_t* length) {
    static auto* const begin = next(pa_stream_begin_write, "pa_stream_begin_write");
    if (begin(stream, room, length) < 0) {
        *room = nowhere;
        *length = std::min(*length, sizeof nowhere);
    }
    return 0;
}

extern "C" int pa_stream_write(pa_stream* stream, const void* sound, size_t length, void (*release)(void*),
                               int64_t offset, int from) {
    static auto* const write = next(pa_stream_write, "pa_stream_write");
    if (sound != nowhere) write(stream, sound, length, release, offset, from);
    return 0;
}
