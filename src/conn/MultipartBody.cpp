#include "conn/MultipartBody.h"

#include <cstdio>

#include "conn/DirectFormSubmitInfo.h"
#include "os/utils/ContentTypes.h"
#include "os/utils/Paths.h"
#include "platform/device/NSFileManager.h"

namespace {

/// A quote or line break in a name would end it.
std::string quoted(const std::string& name) {
    std::string safe = "\"";
    for (char c : name) {
        if (c == '"')
            safe += "%22";
        else if (c == '\r' || c == '\n')
            safe += ' ';
        else
            safe += c;
    }
    return safe + '"';
}

bool write(FILE* to, const std::string& text) {
    return fwrite(text.data(), 1, text.size(), to) == text.size();
}

bool copy(FILE* to, const std::string& path) {
    FILE* from = fopen(path.c_str(), "rb");
    if (!from) return false;
    static char bytes[65536];
    bool good = true;
    for (size_t count; good && (count = fread(bytes, 1, sizeof bytes, from)) > 0;)
        good = fwrite(bytes, 1, count, to) == count;
    good = good && !ferror(from);
    fclose(from);
    return good;
}

}  // namespace

bool writeMultipartBody(const ArrayList& fields, const std::string& path) {
    NSFileManager::createFolder(path.substr(0, path.rfind('/')));
    FILE* body = fopen(path.c_str(), "wb");
    if (!body) return false;
    const std::string boundary = std::string("--") + DirectFormSubmitInfo::Boundary;
    bool good = true;
    for (int i = 0; good && i < fields.length(); ++i) {
        const DirectFormSubmitInfo& field = *fields.at<DirectFormSubmitInfo*>(i);
        if (field.type != DirectFormSubmitInfo::Value && field.type != DirectFormSubmitInfo::File) continue;
        const std::string file =
            field.type == DirectFormSubmitInfo::File ? Utils::allowedPath(field.value->str()) : std::string();
        const bool isFile = !file.empty() && NSFileManager::fileExistsAtPath(file);
        std::string head = boundary + "\r\nContent-Disposition: form-data; name=" + quoted(field.name->str());
        if (isFile)
            head += "; filename=" + quoted(file.substr(file.rfind('/') + 1)) +
                    "\r\nContent-Type: " + Utils::getContentTypeByFileName(newString(file))->str();
        good = write(body, head + "\r\n\r\n") &&
               (isFile ? copy(body, file) : write(body, field.value->str())) && write(body, "\r\n");
    }
    good = good && write(body, boundary + "--\r\n");
    good = fclose(body) == 0 && good;
    if (!good) remove(path.c_str());
    return good;
}
