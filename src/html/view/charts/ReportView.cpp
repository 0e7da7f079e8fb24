#include "html/view/charts/ReportView.h"

#include <cmath>

#include "event/EventManager.h"
#include "event/HttpReqEvent.h"
#include "event/PopupPageEvent.h"
#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/js/engine/JScript.h"
#include "html/view/charts/ChartStyleFile.h"
#include "html/view/menus/PopupMenu.h"
#include "markup/AttributeSet.h"
#include "markup/HtmlConst.h"
#include "os/base/Logger.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/graphics/Graphics.h"
#include "os/net/UrlUtil.h"
#include "os/utils/Encodings.h"
#include "os/utils/Files.h"
#include "os/utils/Sizes.h"
#include "os/xml/MarkupFault.h"

namespace {

constexpr int SmallestNote = 50;
constexpr int NotePadding = 8;
constexpr double NoteShare = 0.9;  // of a note's width is for its text, a little more in fact

bool isNamed(const Element& element, const char* name) {
    return element.getName()->equalsIgnoreCase(name);
}

std::string escaped(const std::string& text) {
    return Utils::escapexml(newString(text))->str();
}

/// In letters as large as those that the note was measured in, and that far below the top.
std::string noteMarkup(const std::string& note, const Chart& chart, int top) {
    return "<html><head><title show=\"false\"/></head><body style=\"background-color:" +
           escaped(chart.style.popBackColor) + ";color:" + escaped(chart.style.noteColor()) +
           ";padding:0\"><div style=\"text-align:center;margin:" + PopupMenu::inDp(top) +
           " 4% 0 4%;font-size:" + PopupMenu::inDp(chart.font.lineHeight()) + "\">" + escaped(note) +
           "</div></body></html>";
}

}  // namespace

ReportView::ReportView(Element* source, ChartKind kind) : View(source), reader_{.kind = kind} {
    chart_.style = ChartStyle(kind);
}

// ---- Reading the element

void ReportView::setParent(View* newParent) {
    View::setParent(newParent);
    if (!std::exchange(isLoaded_, true)) load();
}

void ReportView::load() {
    if (element->getElementCount() == 0) return;
    isSilent_ = getPage() && getPage()->script && getPage()->script->start() == JScript::Start::Again;
    ChartStyle& look = chart_.style;
    const ChartStyleFile classes = ChartStyleFile::getDefaultStyle();
    bool hasConfig = false;
    for (int i = 0; i < element->getElementCount(); ++i) {
        Element& child = *element->getElement(i);
        if (isNamed(child, "source")) parseSourceTag(child);
        if (isNamed(child, "title")) parseTitleTag(child);
        if (isNamed(child, "data")) reader_.parseDataTag(child);
        if (isNamed(child, "biconfig")) {
            hasConfig = true;
            parseBiconfigTag(child, classes);
        }
    }
    if (!hasConfig && look.kind != ChartKind::Pie)
        classes.apply(ChartStyleFile::UsualClass, ChartStyleFile::UsualClass, look, resolver());
    if (look.showTable) look.legend = LegendPlace::Hidden;
    look.showTitle &= !chart_.title.text.empty();
    look.showTitleX &= !chart_.titleX.text.empty();
    look.showTitleY &= !chart_.titleY.text.empty();
    chart_.seriesCount = reader_.series.size();
    background_ = getJImage(look.backgroundImage.c_str(), false);

    if (sourceState_ == ReportSourceState::Ready)
        parseData(inlineRows_ ? "" : Utils::readTxtFile(sourcePath_)->str());
}

void ReportView::copyChart(const ReportView& original) {
    chart_ = original.chart_;
    reader_ = original.reader_;
    isFetched_ = original.isFetched_;
    background_ = original.background_;
}

void ReportView::parseSourceTag(Element& source) {
    const JRef<String*> type = source.getAttribute(AttrType);
    const bool hasRows = source.getElementCount() == 1 && isNamed(*source.getElement(0), "excel");
    sourceType_ = type->equalsIgnoreCase("csv")   ? ReportSourceType::Csv
                  : type->equalsIgnoreCase("xml") ? ReportSourceType::Xml
                  : hasRows                       ? ReportSourceType::Excel
                                                  : ReportSourceType::None;
    inlineRows_ = sourceType_ == ReportSourceType::Excel ? source.getElement(0) : nullptr;
    sourcePath_ = getPath(source.getAttribute(AttrSrc), nullptr);
    if (sourcePath_->startsWith("http:") || sourcePath_->startsWith("https:")) {
        sourceState_ = ReportSourceState::Loading;
        return;
    }
    const bool isThere = inlineRows_ || (!isEmpty(sourcePath_) && Utils::isFileExist(sourcePath_));
    if (!isThere && getPage()) Utils::logUnreadableFile(getPage()->pageUrl, sourcePath_);
    sourceState_ = isThere ? ReportSourceState::Ready : ReportSourceState::None;
}

void ReportView::parseTitleTag(const Element& titles) {
    for (int i = 0; i < titles.getElementCount(); ++i) {
        const Element& child = *titles.getElement(i);
        ChartTitle* title = isNamed(child, "titletop") ? &chart_.title
                            : isNamed(child, "titlex") ? &chart_.titleX
                            : isNamed(child, "titley") ? &chart_.titleY
                                                       : nullptr;
        if (!title) continue;
        if (child.getElementCount() > 0) title->text = textInside(child);
        JRef<String*> look = child.getAttribute(AttrStyle);
        if (isEmpty(look)) look = newString("color:black;font-size:normal;");
        JRef<Font*> titleFont = getFontByStyle(look, title->color);
        const bool isCurve = reader_.kind == ChartKind::Curve;
        if (isCurve) titleFont = ResMng::getFont(titleFont->flags & ~FontItalic, titleFont->size);
        if (title->color == 0 && (isCurve || title == &chart_.title)) title->color = ChartStyle::Black;
        title->font = ChartFont(titleFont);
    }
}

ChartStyle::Resolver ReportView::resolver() {
    return [this](const std::string& path) { return std::string(cText(getPath(newString(path), nullptr))); };
}

void ReportView::parseBiconfigTag(const Element& config, const ChartStyleFile& classes) {
    classes.apply(config.getAttribute(AttrLayoutclass)->str(), config.getAttribute(AttrColorclass)->str(),
                  chart_.style, resolver());
    for (int i = 0; i < config.getElementCount(); ++i) {
        const Element& child = *config.getElement(i);
        const auto keys = [&](const char* key) { return child.getAttribute(HtmlConst::attrId(key))->str(); };
        if (isNamed(child, "layout")) chart_.style.parseLayoutTag(keys);
        if (isNamed(child, "color")) chart_.style.parseColorTag(keys, resolver());
    }
}

// ---- Data

void ReportView::fetch() {
    HtmlPage* page = getPage();
    if (!page) return;
    isFetched_ = isAsked_ = true;
    auto* request = new HttpReqEvent(page->appId, RequestDownload);
    request->params->put("appid", cText(page->appId));
    request->params->put("url", cText(sourcePath_));
    request->callerView = this;
    request->page = page;
    request->pageUrl = page->uniqueId;
    request->showProgress = false;
    request->background = isSilent_;  // else each time without a network would be told
    EventManager::getInstance()->postEvent(ModuleConnect, request);
}

void ReportView::setImageBody(const JRef<ByteStream*>& body) {
    // Answers name the view that asked, also for what a tapped link has asked.
    if (!body || sourceState_ != ReportSourceState::Loading || chart_.hasDataRows()) return;
    parseData(body->toString()->str());
    if (reader_.kind != ChartKind::Pie) sourceState_ = ReportSourceState::Ready;
    onStyleChanged(true);
}

void ReportView::parseData(const std::string& bytes) {
    const std::string text = Utils::inUtf8(newString(bytes))->str();  // spreadsheets write others, too
    chart_.sharedRows =
        std::make_shared<ChartRows>(sourceType_ == ReportSourceType::Csv   ? reader_.fromCsv(text)
                                    : sourceType_ == ReportSourceType::Xml ? reader_.fromXml(text)
                                    : inlineRows_                          ? reader_.fromElement(*inlineRows_)
                                                                           : ChartRows());
    const bool hasOtherLines = text.find('\n') != std::string::npos && text.find("\r\n") == std::string::npos;
    if (sourceType_ == ReportSourceType::Csv && hasOtherLines)
        KEST_LOG(LogWarn, "A chart shows nothing: the lines of %s must end with CR LF",
                 Utils::nameForAuthors(sourcePath_).c_str());
    touched_.clear();
    forgetLayout();
}

void ReportView::paint(Graphics* graphics, const RectExt& area) {
    if (hasPicture()) {
        const Extent size = pictureSize();
        const RectExt all(0, 0, size.width, size.height);
        RectExt shown;
        shown.intersect(all, graphics->getClipBounds());
        shown.zoom(1);
        if (background_)
            graphics->drawImage(background_, all);
        else if (chart_.style.backgroundColor != 0)
            graphics->fillRectangle(chart_.style.backgroundColor, shown);
        paintChart(*graphics);
    } else if (sourceState_ == ReportSourceState::Loading) {
        // Of a page that nobody looks at the user needn't hear that its file is bad.
        if (!isAsked_) fetch();
        const int side = Utils::getPixelByDp(16);
        graphics->fillRectangle(ChartStyle::White, area);
        graphics->drawImage(getJImageFromBundle("waitimage.png"), {area.x, area.y, side, side});
    }
}

void ReportView::childViewOnStart() {
    const bool comesBack = std::exchange(wasCovered_, false);
    if (!comesBack || !isAsked_ || sourceState_ != ReportSourceState::Loading || chart_.hasDataRows()) return;
    isAsked_ = false;
    isSilent_ = true;  // the user has heard of it, or comes from a login that he doesn't want
    redrawSelf();
}

// ---- Touches

void ReportView::noteTouch(const PenEvent& event) {
    const PointExt point = pointOf(event), scrolled = GetContentOffSet();
    touched_.clear();
    if (hasPicture()) touched_ = valuesAt({point.x + scrolled.x, point.y + scrolled.y});
}

int ReportView::handlePenDownEvent(PenDownEvent& event) {
    noteTouch(event);
    return View::handlePenDownEvent(event);
}

int ReportView::handlePenUpEvent(PenUpEvent& event) {
    noteTouch(event);
    return View::handlePenUpEvent(event);
}

void ReportView::onTap(int) {
    const JRef<View*> kept = this;  // a link may run a script
    std::vector<ChartCell> cells;
    for (const ChartValue& value : touched_) cells.push_back(chart_.rows()[value.row].cells[value.cell]);
    for (const ChartCell& cell : cells) {
        if (cell.isLink)
            openCellLink(cell);
        else if (!cell.attachment.empty())
            showInfo(cell.attachment);
    }
}

void ReportView::openCellLink(const ChartCell& cell) {
    const JRef<String*> link = getPath(newString(cell.attachment), nullptr);
    if (isEmpty(link)) return;
    // What begins like a page, as "reset()" does, may still be a call.
    JRef<String*> rest;
    const int kind = UrlUtil::parseUrl(link, rest);
    const bool isPage = kind == LinkNetwork || kind == LinkLocal || kind == LinkResource;
    if (isFetched_ && !isPage && !link->toLowerCase()->startsWith("tel:")) {
        KEST_LOG(LogWarn, "The link \"%s\" of a chart isn't followed, because a server has sent it",
                 link->c_str());
        return;
    }
    HtmlPage::tellChangeBefore(*this);
    if (HtmlPage* page = kind == LinkScript ? scriptPage() : getPage())
        page->handleLinkOpen(new AttributeLink(link, cell.target, getAppId()), this, false);
}

void ReportView::showInfo(const std::string& note) {
    const ChartFont& noteFont = chart_.font;
    const int widest = int(Global::getGlobal()->getCurrentScreenSize().width) / 2;
    const double textWidth = noteFont.measure(note, int(widest * NoteShare)).width;
    const int width = std::max(int(std::ceil(textWidth / NoteShare)), SmallestNote);
    const int textHeight = noteFont.measure(note, int(width * NoteShare)).height;
    const int height = std::max(textHeight + 2 * NotePadding, SmallestNote);
    auto* event = new PopupPageEvent;
    event->content = newString(noteMarkup(note, chart_, (height - textHeight) / 2));
    event->rect = {0, 0, width, height};
    event->style = newString("background-color:transparent;width:" + PopupMenu::inDp(width) +
                             ";height:" + PopupMenu::inDp(height) +
                             ";openanimation:zoom;closeanimation:zoom;opacity:0;location:relative;");
    event->showOverCurrent = 1;
    event->scriptsInPageBelow = true;
    event->openerView = this;
    event->appId = getAppId();
    EventManager::getInstance()->postEvent(ModuleWindows, event);
}
