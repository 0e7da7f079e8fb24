// While it lives no file can be opened, as when an app keeps hundreds of databases open.
#pragma once

#include <sys/resource.h>

class NoOpenFiles {
  public:
    NoOpenFiles() {
        getrlimit(RLIMIT_NOFILE, &usual_);
        const rlimit none{0, usual_.rlim_max};
        setrlimit(RLIMIT_NOFILE, &none);
    }
    ~NoOpenFiles() { setrlimit(RLIMIT_NOFILE, &usual_); }
    NoOpenFiles(const NoOpenFiles&) = delete;
    NoOpenFiles& operator=(const NoOpenFiles&) = delete;

  private:
    rlimit usual_{};
};
