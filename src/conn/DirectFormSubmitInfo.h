// One field of a form that a script submits itself, at once or as a background job.
#pragma once

#include "os/ByteStream.h"
#include "os/JRef.h"
#include "os/String.h"

class DirectFormSubmitInfo : public Object {
  public:
    enum Type { Value = 0, File = 1 };
    /// Every multipart body of the client is divided by it.
    static constexpr const char* Boundary = "--------------------7d62bf9066c";

    JRef<String*> name = new String();
    JRef<String*> value = new String();  // a file's path
    int type = Value;
};
