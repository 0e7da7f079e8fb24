// What has come for a request. The link (HTTPLinker) fills it; the functions that its type's row names for
// answers and failures read it.
#pragma once

#include <string>

#include "os/base/ByteStream.h"
#include "os/base/LinkerHashMap.h"
#include "os/base/String.h"
#include "platform/base/NSData.h"

/// What kind of answer the Content-Type names.
enum HttpContentTypeId {
    ContentTypeOther = -1,
    ContentTypePng = 1,
    ContentTypeJpeg = 2,
    ContentTypeGif = 3,
    ContentTypeBinary = 4,
    ContentTypeXml = 5,
    ContentTypeJson = 6,
    ContentTypePage = 7
};

struct HttpAnswer {
    int statusCode = -1;  // -1: none came
    JRef<LinkerHashMap*> responseHeaders = new LinkerHashMap();
    ByteStream contentType;  // see plainHeader
    JRef<ByteStream*> responseText = new ByteStream();
    std::string receivedBytes;  // what has come so far
    NSData responseData;        // nil when the answer went into a file
    long contentLength = -1;    // of the whole file

    // ---- as a file: the request may say already where it goes
    bool saveToFile = false;  // it goes into filePath
    JRef<ByteStream*> filePath = new ByteStream();
    JRef<String*> fileName;       // what it is called
    bool isUnnamed = false;       // nothing but its place says that it is a file
    bool isResume = false;        // goes on with a file that an earlier download began
    bool partIsOutdated = false;  // the rest of its file doesn't fit to the part that is there
    bool foundNoRoom = false;     // the file of its body or answer could not be written

    /// See plainHeader; empty without one.
    std::string answerHeader(const char* name) const;
    static int httpContentTypeToId(const ByteStream& contentType);
};
