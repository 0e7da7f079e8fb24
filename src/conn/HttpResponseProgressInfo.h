// One report on how far a request has come, for the progress dialog, the net-connect page and the download
// screens.
#pragma once

#include "os/base/ByteStream.h"
#include "os/base/JRef.h"
#include "os/base/String.h"
#include "platform/base/WeakRef.h"

class HtmlPage;

enum HttpProgressKind {
    ProgressStarted = 1,
    ProgressPackageData = 2,  // data of an app package or of a background download
    ProgressFormData = 3,     // form data was sent
    ProgressUnpack = 4,       // an app package has arrived and is to be unpacked
    ProgressEnded = 5,        // closes the dialog
    ProgressFailed = 6,
    ProgressFileData = 7,         // data of a file
    ProgressCaption = 8,          // only the caption changes
    ProgressConnectingText = 10,  // these three show their text for a moment
    ProgressMessage = 12,
    ProgressSuccess = 14,
    ProgressInterrupted = 11,  // closes the dialog as well
    ProgressDownloadStarted = 13,
    ProgressQuietStarted = 16
};

class HttpResponseProgressInfo : public Object {
  public:
    explicit HttpResponseProgressInfo(int kind) : kind(kind) {}

    long totalSize = 0;  // bytes
    long currentSize = 0;
    long bytesRead = 0;  // of this transfer; a resumed download holds more
    JRef<String*> fileName = new String();
    int kind;                           // an HttpProgressKind
    int requestId = -1;                 // by which the request can be interrupted
    JRef<String*> text = new String();  // shown when not empty
    bool showPage = true;
    WeakRef<HtmlPage> page;  // whose script tells of it
};
