// A request as it goes over the wire. The functions that its type's row names fill it from what is asked for;
// the link (HTTPLinker) sends it.
#pragma once

#include <memory>
#include <string>

#include "os/base/ByteStream.h"
#include "os/base/LinkerHashMap.h"

class HttpRequest;
class UploadFile;

/// Its body is that of RequestFields, unless a file holds it.
struct WireForm {
    int requestId = -1;  // under which Http knows it while it is pending
    JRef<ByteStream*> url = new ByteStream();
    JRef<LinkerHashMap*> headers = new LinkerHashMap();
    bool postAsForm = false;                          // always a POST, and with a report on what was sent
    std::shared_ptr<UploadFile> upload;               // the body of a form with files
    JRef<ByteStream*> uploadPath = new ByteStream();  // what of it is sent
    bool scrambled = false;                           // fixed when it is sent: body and answer are scrambled
    int scramblePosition = 0;                         // how far into the key the scrambling has come
    std::weak_ptr<HttpRequest> nativeRequest;         // while it runs
};
