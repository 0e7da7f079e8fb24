#include "html/view/charts/ChartStyleFile.h"

#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/xml/DomParser.h"

ChartStyleFile ChartStyleFile::getDefaultStyle() {
    const JRef<String*> path = Utils::getFilePath("./data/sys/biconfig.xml");
    return ChartStyleFile(Utils::isFileExist(path) ? DomParser::parseXmlFile(path) : nullptr);
}

JRef<DomElement*> ChartStyleFile::find(const char* group, const char* tag, ChartKind kind,
                                       const std::string& name) const {
    const JRef<DomElement*> all = root_ ? root_->selectChildNode(group) : nullptr;
    const JRef<DomElement*> own = all ? all->selectChildNode(nameOf(kind)) : nullptr;
    if (!own) return nullptr;
    const JRef<ArrayList*> classes = own->selectChildNodes(tag);
    for (int i = 0; i < classes->length() && !name.empty(); ++i) {
        DomElement* one = classes->at<DomElement*>(i);
        if (one->getAttribute("class")->equalsIgnoreCase(name.c_str())) return one;
    }
    if (kind != ChartKind::Curve) return own->selectChildNode(tag);
    return name == UsualClass ? nullptr : find(group, tag, kind, UsualClass);
}

void ChartStyleFile::apply(const std::string& layoutClass, const std::string& colorClass, ChartStyle& style,
                           const ChartStyle::Resolver& resolve) const {
    const auto keysOf = [](const JRef<DomElement*>& element) {
        return [element](const char* key) { return element->getAttribute(key)->str(); };
    };
    if (const auto layout = find("layoutclasses", "layout", style.kind, layoutClass))
        style.parseLayoutClass(keysOf(layout));
    if (const auto colors = find("colorclasses", "color", style.kind, colorClass))
        style.parseColorClass(keysOf(colors), resolve);
}
