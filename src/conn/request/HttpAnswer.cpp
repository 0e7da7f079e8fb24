#include "conn/request/HttpAnswer.h"

#include "os/net/Address.h"

std::string HttpAnswer::answerHeader(const char* name) const {
    const JRef<ByteStream*> value = responseHeaders->get(name);
    return value ? plainHeader(value->c_str()) : std::string();
}

int HttpAnswer::httpContentTypeToId(const ByteStream& type) {
    static constexpr std::pair<const char*, int> types[] = {{"image/png", ContentTypePng},
                                                            {"image/gif", ContentTypeGif},
                                                            {"application/uixml+xml", ContentTypePage},
                                                            {"text/xml", ContentTypeXml},
                                                            {"application/octet-stream", ContentTypeBinary},
                                                            {"application/json", ContentTypeJson},
                                                            {"image/jpeg", ContentTypeJpeg},
                                                            {"image/jpg", ContentTypeJpeg},
                                                            {"image/pjpeg", ContentTypeJpeg}};
    for (const auto& [prefix, id] : types)
        if (type.startsWith(prefix)) return id;
    return ContentTypeOther;
}
