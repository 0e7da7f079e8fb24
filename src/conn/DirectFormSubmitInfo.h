// One field of a form that a script submits itself, at once or as a background job.
#pragma once

#include <memory>

#include "os/base/ByteStream.h"
#include "os/base/JRef.h"
#include "os/base/LinkerHashMap.h"
#include "os/base/String.h"

class TakenFile;

class DirectFormSubmitInfo : public Object {
  public:
    enum Type { Value = 0, File = 1 };
    /// Every multipart body of the client is divided by it.
    static constexpr const char* Boundary = "--------------------7d62bf9066c";
    /// The Content-Type of a form with or without files.
    static std::string contentType(bool hasFile) {
        return hasFile ? std::string("multipart/form-data;boundary=") + Boundary
                       : "application/x-www-form-urlencoded;charset=utf-8";
    }
    static bool isFileAmong(const ArrayList& fields);
    /// What a script's own request sends when the script doesn't say. A header's name counts in any capitals.
    static void addDefaultHeaders(
        LinkerHashMap& headers,
        const char* accepted = "text/html,application/xhtml+xml,application/xml;q=0.9,*/*;q=0.8");

    /// Takes the place that the value stands for. One that is no place of the client's keeps its words, so
    /// that the file is missed: without them the field would pass for one where nobody has chosen a file.
    void setFile(const JRef<String*>& path) {
        type = File;
        if (!isEmpty(path)) value = path;
    }

    JRef<String*> name = new String();
    JRef<String*> value = new String();  // a file's path
    int type = Value;
    bool isEmptied = false;                       // what the script has given is no text or number
    std::shared_ptr<const TakenFile> taken = {};  // what the file held when the form was sent
};
