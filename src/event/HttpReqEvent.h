// The event with which every part of the client asks for something from a server. It goes to the connection
// module, which makes a request record (HttpReqInfo) of its fields.
#pragma once

#include "event/RequestFields.h"

class HttpReqEvent : public EventObj, public RequestFields {
  public:
    static constexpr int Type = 22;

    /// Without an app: the sender sets appId, else the request is dropped.
    HttpReqEvent() : EventObj(Type) {}
    /// The app id is copied; a missing one becomes the empty text.
    HttpReqEvent(const JRef<String*>& app, int type) : EventObj(Type) {
        requestType = type;
        appId = newString(cText(app));
    }

    bool backgroundSubmit = false;
    JRef<ByteStream*> directUrl = new ByteStream();
    JRef<LinkerHashMap*> directHeaders = new LinkerHashMap();
    bool urlGiven = false;  // goes to givenUrl with the headers of its type
    JRef<String*> givenUrl = new String();
};
