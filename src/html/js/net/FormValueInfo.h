// The answer to a submitted form, as the form's script functions get it.
#pragma once

#include "os/base/ByteStream.h"
#include "os/base/String.h"
#include "platform/base/WeakRef.h"

class HtmlPage;

class FormValueInfo : public Object {
  public:
    JRef<String*> responseText = new String;  // the answer as UTF-8 text
    JRef<ByteStream*> responseBody = new ByteStream;
    int status = -1;
    WeakRef<HtmlPage> page;  // of the form
};
