#include "conn/request/MultipartBody.h"

#include "conn/DirectFormSubmitInfo.h"
#include "os/files/TakenFile.h"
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

}  // namespace

JRef<ArrayList*> takenFields(const ArrayList& fields) {
    const JRef<ArrayList*> all = new ArrayList();
    for (int i = 0; i < fields.length(); ++i) {
        const DirectFormSubmitInfo& field = *fields.at<DirectFormSubmitInfo*>(i);
        const JRef<DirectFormSubmitInfo*> own = new DirectFormSubmitInfo();
        own->name = field.name;
        own->value = field.value;
        own->type = field.type;
        const bool isFile = field.type == DirectFormSubmitInfo::File;
        const std::string path = isFile ? Utils::allowedPath(cText(field.value)) : "";
        if (NSFileManager::fileExistsAtPath(path)) own->taken = TakenFile::of(path);
        all->addElement(own);
    }
    return all;
}

void addMultipart(UploadFile& body, const ArrayList& fields) {
    const std::string boundary = std::string("--") + DirectFormSubmitInfo::Boundary;
    for (int i = 0; i < fields.length(); ++i) {
        const DirectFormSubmitInfo& field = *fields.at<DirectFormSubmitInfo*>(i);
        if (field.type != DirectFormSubmitInfo::Value && field.type != DirectFormSubmitInfo::File) continue;
        const std::string value = field.value->str();
        const bool isFile = field.type == DirectFormSubmitInfo::File;
        body.addText(boundary + "\r\nContent-Disposition: form-data; name=" + quoted(field.name->str()));
        if (isFile)
            body.addText("; filename=" + quoted(value.substr(value.rfind('/') + 1)) +
                         "\r\nContent-Type: " + Utils::getContentTypeByFileName(field.value)->str());
        body.addText("\r\n\r\n");
        if (field.taken)
            body.addFile(field.taken);
        else
            isFile ? body.addFile(value) : body.addText(value);
        body.addText("\r\n");
    }
    body.addText(boundary + "--\r\n");
}

std::string missingFile(const ArrayList& fields) {
    for (int i = 0; i < fields.length(); ++i) {
        const DirectFormSubmitInfo& field = *fields.at<DirectFormSubmitInfo*>(i);
        const std::string path = cText(field.value);
        if (field.type == DirectFormSubmitInfo::File && !path.empty() && !field.taken &&
            !NSFileManager::fileExistsAtPath(Utils::allowedPath(path)))
            return path.substr(path.rfind('/') + 1);
    }
    return {};
}
