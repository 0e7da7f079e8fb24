#include "conn/background/BackgroundTaskItem.h"

#include "os/json/JsonNode.h"
#include "os/utils/ContentTypes.h"
#include "os/utils/Encodings.h"
#include "os/utils/Paths.h"
#include "platform/base/Ascii.h"
#include "platform/device/NSFileManager.h"

namespace {

bool isNamed(const JsonNode& member, const char* name) {
    return equalsIgnoringCase(member.label, name);
}

JRef<DirectFormSubmitInfo*> readField(const JsonNode& members) {
    const JRef<DirectFormSubmitInfo*> field = new DirectFormSubmitInfo();
    for (const JsonNode& member : members.children) {
        if (isNamed(member, "type")) field->type = newString(member.plainText())->parseToInt(0);
        if (isNamed(member, "name")) field->name = newString(member.plainText());
        if (isNamed(member, "value")) {
            const JRef<ByteStream*> value = new ByteStream(member.plainText().c_str());
            value->memReplace("&quot;", "\"");
            value->memReplace("&apos;", "'");
            field->value = value->toString();
            field->isEmptied = !member.isPlain();
        }
    }
    if (field->type == DirectFormSubmitInfo::File) field->setFile(Utils::resolveLink(field->value, nullptr));
    return field;
}

}  // namespace

JRef<BackgroundTaskItem*> BackgroundTaskItem::initWithHttpParameterJson(const JRef<String*>& json) {
    const auto root = JsonNode::parse(cText(json));
    if (!root) return nullptr;
    const JRef<BackgroundTaskItem*> job = new BackgroundTaskItem();
    LinkerHashMap& headers = *job->requestHeaders;
    headers.put("method", "2");
    for (const JsonNode& member : root->children) {
        if (isNamed(member, "url")) headers.put("url", member.plainText().c_str());
        if (isNamed(member, "queryUrl")) headers.put("queryUrl", member.plainText().c_str());
        if (isNamed(member, "jobName")) job->jobName = newString(member.plainText());
        if (isNamed(member, "isOnlyWifi")) job->isOnlyWifi = equalsIgnoringCase(member.plainText(), "true");
        if (isNamed(member, "data"))
            for (const JsonNode& element : member.children) job->dataList->addElement(readField(element));
        if (isNamed(member, "requestHeader"))
            for (const JsonNode& header : member.children) {
                headers.put(header.label.c_str(), header.plainText().c_str());
                job->ownHeaders.emplace_back(header.label, header.plainText());
            }
    }
    const bool hasFile = DirectFormSubmitInfo::isFileAmong(*job->dataList);
    headers.put("Content-Type", DirectFormSubmitInfo::contentType(hasFile).c_str());
    // Many servers write what is asked for first, and only in JSON a refusal is understood.
    DirectFormSubmitInfo::addDefaultHeaders(headers, "application/json,*/*;q=0.8");
    job->formSubmitId = job->getSubmitFormId();
    return job;
}

JRef<ByteStream*> BackgroundTaskItem::getSubmitFormId() const {
    if (dataList->isEmpty()) return new ByteStream();
    const std::string boundary = DirectFormSubmitInfo::Boundary;
    std::string content;
    for (int i = 0; i < dataList->length(); ++i) {
        const DirectFormSubmitInfo& field = *dataList->at<DirectFormSubmitInfo*>(i);
        const std::string value = cText(field.value);
        content +=
            "\r\n--" + boundary + "\r\nContent-Disposition: form-data; name=\"" + cText(field.name) + "\"";
        if (field.type == DirectFormSubmitInfo::File) {
            const auto changed = NSFileManager::modificationDate(value);
            content += ";filename=\"" + value + std::to_string(NSFileManager::fileSize(value).value_or(0)) +
                       std::to_string(changed ? int64_t(changed->timeIntervalSince1970()) : 0) +
                       "\"\r\nContent-Type:" + Utils::getContentTypeByFileName(field.value)->str() +
                       "\r\n\r\n";
        } else {
            content += "\r\n\r\n" + value;
        }
    }
    return Utils::md5(newString(content + "\r\n--" + boundary + "--\r\n"));
}
