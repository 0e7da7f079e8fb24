#include "html/preview/PreviewPages.h"

#include "html/preview/SheetTable.h"
#include "html/view/files/OpenFileView.h"
#include "markup/MarkupWriter.h"
#include "os/global/ResMng.h"
#include "os/utils/Encodings.h"
#include "os/utils/Files.h"
#include "os/xml/DomParser.h"

namespace {

/// By this id the pages are found that close when the cache is cleared.
constexpr char PageId[] = "previewpagecolseidentifier";
constexpr char BareBody[] = "margin:0;padding:0;";

enum class Title { Plain, WithWayBack, Hidden };

JRef<String*> pageOf(const JRef<String*>& title, Title mode, const std::string& bodyStyle,
                     const std::string& body, const std::string& footer = {}) {
    MarkupWriter head;
    head.open("head")
        .open("title")
        .attribute("show", mode == Title::Plain ? "true" : "false")
        .text(title)
        .close();
    head.open("meta").attribute("content", "charset=utf-8").close().close();
    if (mode == Title::WithWayBack) OpenFileView::addHeader(head, title);
    return newString(std::string("<html id=\"") + PageId + "\">" + head.finish()->str() + "<body style=\"" +
                     bodyStyle + "\">" + body + "</body>" + footer + "</html>");
}

std::string previewElement(const PreviewDataInfo& page) {
    const bool isSheet = page.previewType->equals(PreviewType::Sheet);
    MarkupWriter element;
    element.open("filepreview").attribute("style", "margin:0;" + page.previewParam->str());
    element.attribute("url", page.url)
        .attribute("curpage", page.pageNum)
        .attribute("totalpage", page.totalPage);
    element.attribute("switchtype", page.switchType);
    if (isSheet) element.attribute("datatype", page.dataType);
    element.attribute("previewtype", page.previewType).attribute("src", page.previewFile);
    element.attribute("appId", page.appId).flag("pagebar", isSheet && !page.isRendered());
    element.attribute("pdfedit", page.isSignature ? "true" : "false");
    element.attribute("pdfeditreadonly", page.isReadonly ? "true" : "false");
    return element.attribute("target", "_blank").finish()->str();
}

struct SheetData {
    std::string table = "<table ispreview=\"true\"> </table>";
    JRef<String*> name = ResMng::getResVal("common.preview");
};

SheetData parseExcelData(const JRef<String*>& text, const JRef<String*>& pageNum, HashMap& sheets) {
    SheetData data;
    const JRef<DomElement*> root = DomParser::parseXmlText(text);
    if (!root) return data;
    const JRef<DomElement*> list = root->selectChildNode("sheets");
    const JRef<ArrayList*> entries = list ? list->selectChildNodes("sheet") : new ArrayList();
    for (int i = 0; i < entries->length(); ++i) {
        const JRef<DomElement*> name = entries->at<DomElement*>(i)->selectChildNode("name");
        const JRef<DomElement*> number = entries->at<DomElement*>(i)->selectChildNode("pagenum");
        if (!name || !number) continue;
        if (number->getText()->equalsIgnoreCase(pageNum)) data.name = name->getText();
        sheets.put(number->getText(), name->getText());
    }
    if (const std::string table = SheetTable::in(text); !table.empty()) data.table = table;
    return data;
}

}  // namespace

JRef<String*> PreviewPages::ofDocument(const PreviewDataInfo& page) {
    // Texts and pictures bring a bar of their own.
    const Title mode = page.previewType->equals(PreviewType::Sheet) ? Title::Plain : Title::Hidden;
    return pageOf(ResMng::getResVal("common.preview"), mode, BareBody, previewElement(page));
}

JRef<String*> PreviewPages::ofSheetData(const PreviewDataInfo& page, HashMap& sheets) {
    const SheetData data =
        parseExcelData(Utils::inUtf8(Utils::readTxtFile(page.previewFile)), page.pageNum, sheets);
    const bool hasPageBar = page.totalPage->parseToInt(0) > 1;
    return pageOf(data.name, Title::WithWayBack,
                  std::string(BareBody) + "background-image:url(bundle:desktop_background.png)", data.table,
                  hasPageBar ? "<footer>" + previewElement(page) + "</footer>" : previewElement(page));
}

JRef<String*> PreviewPages::ofArchive(const PreviewDataInfo& page) {
    const JRef<String*> list = page.pageData.length() > 0 ? newString(std::string(page.pageData.view()))
                                                          : Utils::readTxtFile(page.previewFile);
    return pageOf(ResMng::getResVal("common.preview"), Title::WithWayBack,
                  std::string(BareBody) + "background-color:#ffffff",
                  OpenFileView::getPreviewZipFileXhtml(list, page)->str());
}
