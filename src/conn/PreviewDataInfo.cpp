#include "conn/PreviewDataInfo.h"

#include "event/SubmitFormEvent.h"
#include "os/base/Texts.h"
#include "os/net/Address.h"
#include "os/utils/Encodings.h"
#include "os/utils/Text.h"
#include "os/xml/DomParser.h"
#include "platform/media/PictureFile.h"

PreviewDataInfo::PreviewDataInfo(const JRef<String*>& link, const JRef<String*>& page) {
    const std::string text = cText(link);
    std::string address = text;
    const size_t end = text.find(')');
    if (text.starts_with("(") && end != std::string::npos) {
        previewParam = newString(text.substr(1, end - 1));
        address = text.substr(end + 1);
    }
    if (address.starts_with(":")) address.erase(0, 1);
    url = newString(address);
    pageNum = newString(cText(page));
    urlMd5 = Utils::md5(url)->toString();
    cacheKey = new ByteStream(*Utils::md5(newString(text)));
    cacheKey->append(pageNum);
}

std::string PreviewDataInfo::formContents() const {
    return formEvent ? formEvent->contents() : sentForm;
}

void PreviewDataInfo::readHeader() {
    const std::pair<const char*, JRef<String*>*> fields[] = {
        {"totalpage", &totalPage}, {"type", &previewType}, {"switch", &switchType}, {"datatype", &dataType}};
    const JRef<ArrayList*> items =
        Utils::splitStr(newString(plainHeader(textOf(headers->get("Filepreview").get()))), ";");
    for (int i = 0; i < items->length(); ++i) {
        const String& item = *items->at<String*>(i);
        const int equals = item.indexOf("=");
        if (equals < 0 || equals + 1 == item.length()) continue;
        for (const auto& [name, field] : fields)
            if (item.substring(0, equals)->equals(name)) *field = item.substring(equals + 1);
    }
}

bool PreviewDataInfo::hasType() const {
    const std::string& type = previewType->str();
    return type >= PreviewType::Text && type <= PreviewType::Sheet && type.size() == 1;
}

bool PreviewDataInfo::isReadable() const {
    if (previewType->equals(PreviewType::Image)) return PictureFile::isPicture(pageData);
    return previewType->equals(PreviewType::Text) || pageData.length() > 0;
}

bool PreviewDataInfo::isWhole() const {
    if (previewType->equals(PreviewType::Image)) return PictureFile::isWhole(pageData);
    // Without the header that comes with a page it may be the words of a program that has failed.
    if (previewType->equals(PreviewType::Text)) return bool(headers->get("Filepreview"));
    const bool isXml = previewType->equals(PreviewType::Archive) ||
                       (previewType->equals(PreviewType::Sheet) && !isRendered());
    return !isXml || DomParser::parseWhole(newString(std::string(pageData.view())));
}
