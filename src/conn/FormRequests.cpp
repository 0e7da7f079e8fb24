// Submitted forms: their bodies, with whole files in them, and uploads that go on where they stopped. What a
// resumable form sends is kept in a file named after its content until the server has taken all of it.
#include <cstdio>

#include "conn/BodyFields.h"
#include "conn/HttpReqInfo.h"
#include "conn/RequestOwners.h"
#include "os/DomParser.h"
#include "os/Global.h"
#include "os/net/Network.h"
#include "os/utils/Encodings.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "platform/device/NSFileManager.h"

namespace {

constexpr size_t UploadIdLength = 32;

std::string uploadFolder() {
    return Utils::rootPath() + "/data/formsubmit";
}

std::string uploadId(SubmittingForm& form) {
    return Utils::md5(form.getValueForCheckFromUploadState())->toString()->str();
}

/// The file that a form names, when it may be read at all.
std::string sourceFile(const JRef<ByteStream*>& value) {
    return value ? Utils::allowedPath(value->toString()->str()) : std::string();
}

/// Appends a file to an open one, in pieces: an upload can be larger than the memory.
bool copyInto(FILE* target, const std::string& path, long from = 0) {
    FILE* source = fopen(path.c_str(), "rb");
    if (!source) return false;
    fseek(source, from, SEEK_SET);
    static char bytes[65536];
    bool copied = true;
    for (size_t count; copied && (count = fread(bytes, 1, sizeof bytes, source)) > 0;)
        copied = fwrite(bytes, 1, count, target) == count;
    copied = copied && !ferror(source);
    fclose(source);
    return copied;
}

/// Writes a file under its final name only when all of it is there.
template <class Write>
bool writeWhole(const std::string& path, Write write) {
    const std::string unfinished = path + ".part";
    FILE* file = fopen(unfinished.c_str(), "wb");
    if (!file) return false;
    const bool written = write(file);
    if (fclose(file) == 0 && written && rename(unfinished.c_str(), path.c_str()) == 0) return true;
    remove(unfinished.c_str());
    return false;
}

bool writeBytes(FILE* file, const std::string& bytes) {
    return fwrite(bytes.data(), 1, bytes.size(), file) == bytes.size();
}

long sizeOf(const std::string& path) {
    return long(NSFileManager::fileSize(path).value_or(0));
}

}  // namespace

void HttpReqInfo::processFormSubmitNormalData() {
    for (int i = 0; i < formHeaders->size(); ++i)
        BodyFields::append(*body, BodyFields::escapedKey(formHeaders->keyAt(i)), formHeaders->valueAt(i));
}

void HttpReqInfo::processFormSubmitSpecialData() {
    for (int i = 0; i < formFields->size(); ++i) {
        const std::string key = BodyFields::escapedKey(formFields->keyAt(i));
        JRef<ByteStream*> value = formFields->valueAt(i);
        if (BodyFields::isFile(key)) {
            const NSData file = NSFileManager::readFile(sourceFile(value));
            value = new ByteStream(file.bytes(), 0, int(file.length()));
        }
        BodyFields::append(*body, key, value);
    }
}

void HttpReqInfo::processFormSubmitRequest() {
    headers->put("appid", cText(appId));
    postAsForm = true;
    auto* form = dynamic_cast<SubmittingForm*>(formView.get());
    bool isNew = false;
    const std::string path =
        form && form->getIsWithFromUploadState() == 1 ? writeUploadFile(*form, isNew) : std::string();
    if (path.empty()) {
        processFormSubmitNormalData();
        processFormSubmitSpecialData();
        return;
    }

    const std::string id = uploadId(*form);
    const long size = sizeOf(path);
    // What the server has is the beginning of an older file, which may have been another one.
    long sent = isNew ? 0 : form->getSentLength();
    uploadPath = new ByteStream(path.c_str());
    if (sent >= 1 && sent < size) {
        const std::string rest = uploadFolder() + "/" + id + "_offset_" + std::to_string(sent) + ".data";
        if (sizeOf(rest) == size - sent ||
            writeWhole(rest, [&](FILE* file) { return copyInto(file, path, sent); }))
            uploadPath = new ByteStream(rest.c_str());
        else
            sent = 0;
    } else {
        sent = 0;
    }
    headers->put("formsubmitid", id.c_str());
    headers->put("Content-Range", ("bytes " + std::to_string(sent) + "-" + std::to_string(size - 1) + "/" +
                                   std::to_string(size))
                                      .c_str());
}

/// The whole body of the form as a file; empty when it can't be written. One that is there is taken again,
/// unless a file of the form has changed since.
std::string HttpReqInfo::writeUploadFile(SubmittingForm& form, bool& isNew) {
    const std::string path = uploadFolder() + "/" + uploadId(form) + ".data";
    bool isCurrent = NSFileManager::fileExistsAtPath(path);
    const auto written = NSFileManager::modificationDate(path);
    for (int i = 0; isCurrent && i < formFields->size(); ++i) {
        if (!BodyFields::isFile(BodyFields::escapedKey(formFields->keyAt(i)))) continue;
        const auto changed = NSFileManager::modificationDate(sourceFile(formFields->valueAt(i)));
        isCurrent = !changed || !written || *changed <= *written;
    }
    if (isCurrent) return path;

    isNew = true;
    removeUploadFiles(path);
    NSFileManager::createFolder(uploadFolder());
    const bool complete = writeWhole(path, [this](FILE* file) {
        ByteStream entries;
        for (int i = 0; i < formHeaders->size(); ++i)
            BodyFields::append(entries, BodyFields::escapedKey(formHeaders->keyAt(i)),
                               formHeaders->valueAt(i));
        bool good = writeBytes(file, std::string(entries.c_str(), entries.getLength()));
        for (int i = 0; good && i < formFields->size(); ++i) {
            const std::string key = BodyFields::escapedKey(formFields->keyAt(i));
            const JRef<ByteStream*> value = formFields->valueAt(i);
            good = writeBytes(file, key + ":");
            if (!BodyFields::isFile(key)) {
                good = good && writeBytes(file, std::string(value->c_str(), value->getLength()));
            } else if (const std::string source = sourceFile(value);
                       NSFileManager::fileExistsAtPath(source)) {
                good = good && copyInto(file, source);
            }
            good = good && writeBytes(file, std::string(1, '\0'));
        }
        return good;
    });
    return complete ? path : std::string();
}

/// Removes the upload that the path belongs to, with all its parts.
void HttpReqInfo::removeUploadFiles(const std::string& path) {
    const std::string id = path.substr(path.rfind('/') + 1).substr(0, UploadIdLength);
    if (id.size() != UploadIdLength || id.find_first_not_of("0123456789abcdef") != std::string::npos) return;
    const auto names = NSFileManager::contentsOfFolder(uploadFolder());
    for (const std::string& name : names.value_or(std::vector<std::string>()))
        if (name.starts_with(id)) NSFileManager::removeItem(uploadFolder() + "/" + name);
}

void HttpReqInfo::processFormSubmitStateRequest() {
    std::string id;
    if (auto* form = dynamic_cast<SubmittingForm*>(formView.get())) {
        id = uploadId(*form);
        background = form->getHideProcess();
    }
    headers->put("appid", cText(appId));
    headers->put("formsubmitid", id.c_str());
}

void HttpReqInfo::processFormSubmitStateResponse() {
    auto* form = dynamic_cast<SubmittingForm*>(formView.get());
    if (!form) return;
    const JRef<DomElement*> root = DomParser::parseXmlText(decodeResponse());
    const JRef<DomElement*> received = root ? root->selectChildNode("receivedlength") : nullptr;
    form->processSubmitWithSubmitState(received ? received->getText()->trim()->parseToLong(0) : 0);
}

int HttpReqInfo::processFormCallBack() {
    auto* form = dynamic_cast<SubmittingForm*>(formView.get());
    if (!form) return 0;
    if (statusCode == 200 && form->getIsWithFromUploadState() == 1)
        removeUploadFiles(uploadPath->toString()->str());

    int status = statusCode;
    JRef<ByteStream*> answer = new ByteStream();
    if (status == -1)
        status = Utils::getConnectionType() == ConnectionNone ? 403 : 404;
    else
        answer = new ByteStream(responseData.bytes(), 0, int(responseData.length()));
    const bool hidesProgress = form->getHideProcess();
    if (!form->callResultFunction(status, answer)) return 0;
    if (!hidesProgress) postProgressEnded();
    return 1;
}
