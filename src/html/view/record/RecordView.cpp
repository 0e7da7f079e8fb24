#include "html/view/record/RecordView.h"

#include <algorithm>

#include "event/Alerts.h"
#include "html/HtmlPage.h"
#include "markup/HtmlIds.h"
#include "os/base/Texts.h"
#include "os/graphics/Graphics.h"
#include "os/image/ImageExt.h"
#include "os/utils/Paths.h"
#include "os/utils/Sizes.h"
#include "platform/device/NSFileManager.h"
#include "platform/screens/UIViewController.h"
#include "view/device/sound/AudioManager.h"
#include "view/screens/ScreenUtils.h"

namespace {

constexpr int LeastHeightDp = 44;
constexpr int IconDp = 24;
constexpr int GapDp = 8;

}  // namespace

RecordView::RecordView(Element* of)
    : CaptureField(of, "mic_icon.png"), folderPath_(cText(getAttribute(AttrPath))) {
    // The page of the command "record(5)" has a tag of its own for the field.
    const JRef<String*> longest = getAttribute(getTagType() == TagRecord ? AttrDuration : AttrMaxtime);
    maxTime = isEmpty(longest)
                  ? AudioManager::DefaultRecordLimit
                  : std::clamp<double>(longest->parseToFloat(0), 1, AudioManager::LongestRecordLimit);
    if (folderPath_.empty()) folderPath_ = AudioManager::DefaultRecordFolder;
}

RecordView::~RecordView() {
    Utils::dismissLater(screen_);
}

void RecordView::removeView() {
    Utils::dismissLater(screen_);  // nobody would take what is recorded now
    CaptureField::removeView();
}

// ---- Value

JRef<String*> RecordView::getValue() {
    return newString(chosen_ ? chosen_->relationPath : "");
}

const std::shared_ptr<Recordings>& RecordView::recordings() {
    std::erase_if(*recordings_, [](const std::shared_ptr<Recording>& one) {
        return NSFileManager::isMissing(one->filePath);
    });
    return recordings_;
}

std::shared_ptr<Recording> RecordView::own(const std::shared_ptr<Recording>& listed) const {
    if (std::ranges::count(*recordings_, listed)) return listed;
    const auto name = [](const auto& memo) { return memo->filePath.substr(memo->filePath.rfind('/') + 1); };
    const auto found = std::ranges::find(*recordings_, name(listed), name);
    return found == recordings_->end() ? listed : *found;
}

void RecordView::add(const std::shared_ptr<Recording>& memo) {
    if (std::ranges::count(*recordings_, memo)) return;
    std::erase(*recordings_, own(memo));
    for (const auto& other : *recordings_) other->isSelected = false;
    recordings_->push_back(memo);
}

void RecordView::clearInput() {
    chosen_.reset();
    CaptureField::clearInput();
    redrawSelf();
}

void RecordView::setDefaultValue() {
    clearInput();
    recordings_ = std::make_shared<Recordings>();  // a list that is open keeps its own
}

std::optional<KeptValue> RecordView::getCacheValue() {
    KeptValue kept;
    for (const std::shared_ptr<Recording>& one : *recordings_) {  // all stay in a list that is open
        if (!NSFileManager::fileExistsAtPath(one->filePath)) continue;
        if (one == chosen_) kept.text = std::to_string(kept.files.size());
        kept.files.push_back(one->filePath);
        for (const std::string& detail : {std::to_string(one->totalTime), one->createDate, one->createTime})
            kept.details.push_back(detail);
    }
    return kept;
}

void RecordView::setCacheValue(const KeptValue& kept) {
    clearInput();
    recordings_ = std::make_shared<Recordings>();  // a list that is open keeps its own
    for (size_t i = 0; i < kept.files.size() && kept.details.size() >= 3 * (i + 1); ++i) {
        const std::string* const detail = &kept.details[3 * i];
        const std::string& file = kept.files[i];
        if (file.empty()) continue;  // a page can write the table of the drafts
        recordings_->push_back(std::make_shared<Recording>(Recording{
            file, "sys:" + file.substr(Utils::rootPath().size()), newString(detail[0])->parseToInt(0),
            detail[1], detail[2], kept.text == std::to_string(i)}));
        if (!recordings_->back()->isSelected) continue;
        chosen_ = recordings_->back();
        setFilePath(file);
    }
}

int RecordView::handleOtherEvent(EventObj& event) {
    if (event.typeId == EventPickerRecord) {
        const auto picked = static_cast<PickerRecordEvent&>(event).recordInfo;
        // The record that has come under the list keeps its own, unless a new one has been made.
        const bool isLeft = picked ? picked->isEarlier && !std::ranges::count(*recordings_, own(picked))
                                   : chosen_ && !NSFileManager::isMissing(chosen_->filePath);
        if (isLeft) return true;
        clearInput();
        chosen_ = picked;
        if (!chosen_) return true;
        setFilePath(chosen_->filePath);
        add(chosen_);
    } else if (event.typeId == EventDeleteRecord) {
        const auto deleted = static_cast<DeleteRecordEvent&>(event).recordInfo, memo = own(deleted);
        if (chosen_ == memo) clearInput();
        if (memo != deleted) std::erase(*recordings_, memo);  // the list takes out its own
    } else {
        return CaptureField::handleOtherEvent(event);
    }
    return true;
}

// ---- The folder

void RecordView::setRecordFolderPath(const std::string& link) {
    if (link == folderPath_) return;
    folderPath_ = link;
    recordFolder_.clear();
    tryCreateRecordFolderIfNeed();
}

void RecordView::tryCreateRecordFolderIfNeed() {
    if (!recordFolder_.empty() && createFolder(recordFolder_))
        return;  // clearing the cache may have taken it
    const std::string own =
        cText(getAppId()) + NSDateFormatter("yyyyMMddHHmmss").stringFromDate(NSDate::date()) + "/";
    if (createFolder(folderPath_ + "/" + own)) return;
    folderPath_ = "sys:/data/tmp/";
    createFolder(folderPath_ + own);
}

bool RecordView::createFolder(const std::string& link) {
    recordFolder_ = link;
    const std::string path =
        Utils::allowedPath(cText(Utils::getAbsolutionPathByappid(newString(link), getAppId())), true);
    return !path.empty() && NSFileManager::createFolder(path);
}

// ---- The screens

void RecordView::present(const std::shared_ptr<UIViewController>& screen) {
    if (!screen || screen->presentingViewController()) return;
    for (const std::shared_ptr<Recording>& one : *recordings_) one->isEarlier = true;
    Utils::presentOnTop(screen, livingPage());
    screen_ = screen;
}

void RecordView::fetch() {
    const bool isAllowed = AudioManager::hasRecordPermission(getAppId());
    if (!isAllowed) return Utils::showAlertTexts(AlertPlain, "common.tip", "common.recordpermission");
    if (HtmlPage* page = livingPage()) present(page->readyStartRecordView(this));
}

void RecordView::onContentTap() {
    if (chosen_) present(livingPage()->readyRecordListView(this));
}

// ---- Look

SizeExt RecordView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    return takeSize(styleWidth, styleHeight, availableWidth,
                    std::max(Utils::getPixelByDp(LeastHeightDp), paddedLineHeight()));
}

void RecordView::loadImages() {
    CaptureField::loadImages();
    fileIcon_ = styleImage("fileicon", "recordFileLogo.png");
}

void RecordView::paintValue(Graphics& graphics, const RectExt& area) {
    const JRef<String*> length = newString((chosen_->totalTime < 10 ? " " : "") + chosen_->lengthText());
    const int side = Utils::getPixelByDp(IconDp), before = side + Utils::getPixelByDp(GapDp);
    const int left = std::max(0, (area.width - before - widthOfText(length)) / 2);
    if (fileIcon_) graphics.drawImage(fileIcon_, {area.x + left, (rect.height - side) / 2, side, side});
    graphics.drawSingleLineString(font, length,
                                  {area.x + left + before, area.y, area.width - left - before, area.height},
                                  shownInk(fontColor), AlignLeft, style.getVerticalAlign(AlignMiddle));
}
