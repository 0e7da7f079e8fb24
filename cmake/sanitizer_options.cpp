// Part of every program that is built with sanitizers: what they are to overlook in the libraries of others.

/// The browser's engine deletes some of its own objects as another type than they have. And the leak check
/// crashes on what it takes for the thread-local storage of a module that was loaded late.
extern "C" const char* __asan_default_options() {
    return "new_delete_type_mismatch=0:intercept_tls_get_addr=0";
}

/// What they keep until the process ends, and the leak check would take for ours.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libdbus-1\nleak:libfontconfig\nleak:libavutil\nleak:libQt6WebEngineCore\n";
}

extern "C" const char* __lsan_default_options() {
    return "print_suppressions=0";
}
