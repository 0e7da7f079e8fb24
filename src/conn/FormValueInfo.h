// The answer to a submitted form, for the form's script functions.
#pragma once

#include "os/ByteStream.h"
#include "os/JRef.h"
#include "os/String.h"
#include "platform/base/WeakRef.h"

class HtmlPage;

class FormValueInfo : public Object {
  public:
    JRef<String*> responseText = new String();
    JRef<ByteStream*> responseBody = new ByteStream();  // the bytes as they came
    int status = -1;
    WeakRef<HtmlPage> page;
};
