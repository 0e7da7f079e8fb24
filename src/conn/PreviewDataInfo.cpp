#include "conn/PreviewDataInfo.h"

#include "os/utils/Encodings.h"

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
