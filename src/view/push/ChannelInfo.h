// A channel of push messages that the server offers to an app.
#pragma once

#include "os/base/JRef.h"
#include "os/base/String.h"

class ChannelInfo : public Object {
  public:
    JRef<String*> id = new String();
    JRef<String*> name = new String();
    JRef<String*> description = new String();
    bool selected = false;
    bool subscribed = false;
};
