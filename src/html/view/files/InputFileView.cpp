#include "html/view/files/InputFileView.h"

#include "html/HtmlPage.h"
#include "html/view/files/FileIcons.h"
#include "html/view/files/OpenFileView.h"
#include "html/view/form/FormValues.h"
#include "markup/HtmlIds.h"
#include "os/image/ImageExt.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "platform/device/NSFileManager.h"
#include "view/screens/HandedDocuments.h"

namespace {
constexpr std::string_view FilePrefix = "tempfilepath:";

bool exists(const std::string& path) {
    return !path.empty() && Utils::isFileExist(newString(path));
}
}  // namespace

InputFileView::InputFileView(Element* of)
    : CaptureField(of, "common_dir.png"),
      rawValue_(getAttribute(AttrValue)),
      defaultPath_(getAttribute(AttrDefaultpath)) {
    if (isEmpty(defaultPath_)) defaultPath_ = newString("/");
}

JRef<String*> InputFileView::getType() const {
    return getAttribute(AttrType);
}

std::string InputFileView::resolved(const JRef<String*>& link) {
    return cText(getPath(link, nullptr));
}

// ---- Choosing

void InputFileView::click() {
    HtmlPage* page = livingPage();
    if (!page) return;
    const std::string file = filePath().empty() ? resolved(rawValue_) : filePath();
    // The client's own copy, as a draft brings it, doesn't lie where the user has found the file.
    const bool isCopy = filePath().starts_with(Utils::rootPath() + "/data/tmp/");
    const std::string folder =
        exists(file) && !isCopy ? file.substr(0, file.rfind('/')) : resolved(defaultPath_);
    OpenFileView::open(*page, OpenFileView::getPageXml(newString(folder), getAttribute(AttrFilter), page),
                       this);
}

void InputFileView::fileChosen(const JRef<String*>& path) {
    setResultFilePath(path, path->str());
    savedCallback(path);
    isJustChosen_ = true;
}

void InputFileView::setDefaultPath(const JRef<String*>& link) {
    defaultPath_ = isEmpty(link) ? newString("/") : link;
    shownFolder_ = resolved(link);
    while (shownFolder_.ends_with('/')) shownFolder_.pop_back();
    redrawSelf();
}

// ---- Value

void InputFileView::setResultFilePath(const JRef<String*>& raw, const std::string& path) {
    lastSave_.reset();
    nameInDraft_.clear();
    isJustChosen_ = false;
    rawValue_ = newString(cText(raw));
    shownFolder_.clear();
    setFilePath(path);
}

void InputFileView::setValue(const JRef<String*>& link) {
    const std::string path = resolved(link);
    // A file that the page may not send isn't there for its scripts either.
    if (!path.empty() && FormValues::mayBeNamedByPage(path, getAppId()))
        setResultFilePath(link, path);
    else
        setResultFilePath(nullptr, "");
}

JRef<String*> InputFileView::getValue() {
    const JRef<String*> text = getAttribute(AttrValue);
    return text->str().starts_with(FilePrefix) ? newString(text->str().substr(FilePrefix.size())) : text;
}

void InputFileView::setDefaultValue() {
    clearInput();
    CaptureField::clearInput();
}

std::string InputFileView::nameInDraft() const {
    return nameInDraft_.empty() ? NSFileManager::stateOf(filePath()) : nameInDraft_;
}

void InputFileView::noteSave(const std::string& key) {
    if (!filePath().empty()) HandedDocuments::keepChanged();
    lastSave_ = {key, nameInDraft()};
}

void InputFileView::noteLoad(const std::string& key) {
    if (lastSave_ && lastSave_->key != key) lastSave_.reset();
}

std::optional<KeptValue> InputFileView::getCacheValue() {
    std::optional<KeptValue> kept = CaptureField::getCacheValue();
    if (!filePath().empty()) kept->details = {nameInDraft()};
    return kept;
}

bool InputFileView::holds(const KeptValue& kept) const {
    if (isJustChosen_) return true;
    // The user may have corrected the document since. Where the page is open once more, he may have chosen
    // another one there.
    return lastSave_ && kept.details == std::vector{lastSave_->name} && exists(filePath());
}

void InputFileView::setCacheValue(const KeptValue& kept) {
    if (holds(kept)) return;
    if (kept.files.empty()) return kept.text.empty() ? setDefaultValue() : setValue(newString(kept.text));
    setResultFilePath(newString(kept.files.front()), kept.files.front());
    if (!kept.details.empty()) nameInDraft_ = kept.details.front();
}

// ---- Look

bool InputFileView::hasContent() const {
    // A file that has gone keeps the form from being sent until the user clears the field.
    return !filePath().empty() || exists(shownFolder_);
}

void InputFileView::paintValue(Graphics& graphics, const RectExt& area) {
    paintLine(graphics, newString(shownPath().substr(shownPath().rfind('/') + 1)), area);
}

JRef<ImageExt*> InputFileView::buttonIcon() {
    const std::string type = FileIcons::typeOf(filePath());
    return type.empty() ? CaptureField::buttonIcon() : FileIcons::iconFor(*this, type);
}
