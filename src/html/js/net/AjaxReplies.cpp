#include "html/js/net/AjaxReplies.h"

#include "html/HtmlPage.h"
#include "os/files/FileInformation.h"
#include "os/net/UrlUtil.h"
#include "os/utils/AppFiles.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/xml/DomParser.h"

namespace Utils {

JRef<ArrayList*> getAjaxArrayData(const AjaxValueInfo& info, const JRef<String*>& name) {
    const JRef<ArrayList*> values = name ? jrefCast<ArrayList*>(info.arrayData->get(name)) : nullptr;
    return values ? values : JRef<ArrayList*>(new ArrayList());
}

JRef<DomElement*> saveHttpResponseToXml(const AjaxValueInfo& info) {
    return isEmpty(info.responseText) ? nullptr : DomParser::parseWhole(info.responseText);
}

bool saveHttpResponseToFile(const AjaxValueInfo& info, const JRef<String*>& place) {
    const JRef<String*> path = UrlUtil::withPlainScheme(place);
    if (!info.responseBody || info.responseBody->getLength() == 0 || isEmpty(path)) return false;
    JRef<String*> file;
    if (path->startsWith("sys:")) {
        file = getSysFilePath(path);
    } else if (info.page) {
        // Any other place a script may name lies in its app's folder; a scheme becomes a folder there.
        const JRef<ByteStream*> name = path->toByteStream();
        name->memReplace("res:", "");
        name->replace(':', '/');
        name->replace('\\', '/');
        file = newString(fileOfApp(cText(info.page->appId), name->c_str()));
    }
    if (isEmpty(file)) return false;
    FileInformation(file, false).mkdirs();
    return writeTxtFile(file,
                        NSData(std::string(info.responseBody->c_str(), info.responseBody->getLength())));
}

}  // namespace Utils
