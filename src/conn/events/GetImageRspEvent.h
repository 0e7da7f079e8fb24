// A picture, or the text of a file, that a page view asked the server for.
#pragma once

#include "event/HttpReqEvent.h"

class GetImageRspEvent : public EventObj {
  public:
    static constexpr int Type = 28;
    GetImageRspEvent() : EventObj(Type) {}

    WeakRef<View> callerView;
    WeakRef<HtmlPage> page;
    JRef<ByteStream*> fileText = new ByteStream();  // of a file answer that is no picture
    JRef<String*> imageKey = new String();          // uniqueId of the page that asked
    JRef<String*> appId = new String();
    NSData imageData;        // nil when the picture can't be had now, empty when there is none
    bool imageFlag = false;  // a GIF
    JRef<String*> photoId = new String();
    /// Neither the user has changed since it was asked for, nor the caches been emptied.
    bool mayBeKept = false;
    bool isFileAnswer = false;  // fileText counts, not imageData
};
