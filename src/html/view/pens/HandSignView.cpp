#include "html/view/pens/HandSignView.h"

#include "html/HtmlPage.h"
#include "html/PageFiles.h"
#include "html/view/capture/CapturedFiles.h"
#include "html/view/form/FormValues.h"
#include "html/view/pens/BrushView.h"
#include "html/view/pens/IdiographView.h"
#include "markup/AttributeSet.h"
#include "os/image/ImageExt.h"
#include "os/utils/Colours.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/utils/Sizes.h"
#include "platform/device/NSFileManager.h"
#include "platform/graphics/CGContext.h"
#include "platform/graphics/UIImage.h"
#include "platform/views/CALayer.h"
#include "platform/views/KeyAnswers.h"
#include "view/screens/BaseViewController.h"

namespace {

constexpr int UsualPenSize = 2;
constexpr unsigned Black = 0xFF000000;

int usablePenSize(int size) {
    return size < 1 ? UsualPenSize : size;
}

bool namesPicture(const std::string& name) {
    return std::ranges::any_of(std::array{".png", ".bmp", ".jpeg", ".jpg"},
                               [&](const char* ending) { return name.find(ending) != std::string::npos; });
}

}  // namespace

HandSignView::HandSignView(Element* of)
    : CaptureBox(of),
      showMode_(!getAttribute(AttrShow)->equals("false")),
      earlier_(getAttribute(AttrFilename)) {
    if (const unsigned color = attributes->getAttribute_Color(AttrPencolor, 0)) penColor_ = color;
    if (attributes->containsAttribute(AttrPensize))
        penSize_ = usablePenSize(attributes->getAttribute_Int(AttrPensize, 0));
}

HandSignView::~HandSignView() {
    removeIdiographView();
}

void HandSignView::removeView() {
    removeIdiographView();
    CaptureBox::removeView();
}

// ---- The pen

int HandSignView::getPenSize() const {
    return penSize_.value_or(usablePenSize(style.getPenSize(UsualPenSize, true)));
}

void HandSignView::setPenSize(int size) {
    penSize_ = size;
    if (const auto pad = pad_.lock()) pad->brushView().setPenSize(size);
}

void HandSignView::setPenColor(const JRef<String*>& text) {
    penColor_ = Utils::parseColorStr(text, Black);
    penColorText_ = penColor_ == Black ? newString("#000000") : text;
}

// ---- Signing

void HandSignView::showIdiographView() {
    HtmlPage* page = livingPage();
    if (!page || !page->getHostWindow()) return;
    const auto goOn = holdFinish();
    removeIdiographView();

    const auto screen = page->getHostWindow()->view();
    const JRef<String*> link = earlier();
    const std::string signedBefore = isEmpty(link) ? "" : Utils::fileOfPage(*page, link);
    const auto pad = std::make_shared<IdiographView>(screen->bounds(), getPenSize(),
                                                     UIImage::imageWithContentsOfFile(signedBefore));
    pad->brushView().setBrushColor(penColor_.value_or(style.getColor("pen-color", Black)));
    // A field may be transparent; the dimmed page is nothing to sign on.
    pad->surface().setBackgroundColor(backgroundColor >> 24 ? toUIColor(backgroundColor)
                                                            : UIColor::whiteColor());
    CALayer& edge = *pad->surface().layer();
    edge.setBorderColor(toUIColor(borderColor));
    edge.setBorderWidth(borderSize);
    edge.setCornerRadius(std::min(borderRadius, std::min(rect.width, rect.height) / 2));
    // A finger may still be on a button when a script removes the field.
    const WeakRef<HandSignView> field = this;
    pad->cleared = [field] {
        if (field) field->clearInput();
    };
    pad->left = goOn;
    pad->confirmed = [field](const std::shared_ptr<UIImage>& drawn) {
        if (field) field->confirm(drawn);
    };
    screen->endEditing(true);
    screen->addSubview(pad);
    KeyAnswers::set(*pad, nullptr, nullptr);
    pad_ = pad;
}

void HandSignView::removeIdiographView() {
    if (const auto pad = std::exchange(pad_, {}).lock()) pad->removeFromSuperview();
}

void HandSignView::confirm(const std::shared_ptr<UIImage>& drawn) {
    const JRef<View*> kept = this;
    const int width = Utils::getPixelByData(getAttribute(AttrPwidth), false, -1, true);
    // What couldn't be written stays on the pad, for another try.
    if (drawn && !saveSignToFile(CapturedFiles::scaledToWidth(drawn, width))) return;
    if (!drawn) clearInput();
    removeIdiographView();
    finishLater();
    if (!onSignFinish) savedCallback(newString(filePath()));
}

void HandSignView::finishLater() {
    RunLoop::main().cancel(finishTimer_);
    isFinishDue_ = true;
    finishTimer_ = RunLoop::main().callAfter(std::max(0, timerInterval), this, [this] {
        const JRef<View*> called = this;
        finishTimer_ = 0;
        isFinishDue_ = false;
        onSignFinish.call();
    });
}

std::function<void()> HandSignView::holdFinish() {
    RunLoop::main().cancel(std::exchange(finishTimer_, 0));
    return [self = WeakRef<HandSignView>(this)] {
        if (self && self->isFinishDue_) self->finishLater();
    };
}

void HandSignView::paintValue(Graphics& graphics, const RectExt& area) {
    paintFitted(graphics, signature_, area);
}

// ---- The value

std::string HandSignView::pathToSaveAt() {
    const JRef<String*> link = getAttribute(AttrPath);
    std::string folder = isEmpty(link) || !getPage() ? "" : Utils::fileOfPage(*getPage(), link, true);
    if (folder.empty()) folder = Utils::rootPath() + "/data/tmp";
    if (!folder.ends_with('/')) folder += '/';

    const std::string named = getAttribute(AttrFilename)->str();
    if (!named.empty()) {
        const std::string path = Utils::normalizedPath(folder + named + (namesPicture(named) ? "" : ".png"));
        makeRoomAt(path, this);
        return path;
    }
    const std::string stem = folder + "tmp" + Utils::getFileNameByCurrentTime(false)->str();
    std::string path = stem + ".png";
    for (int count = 0; NSFileManager::fileExistsAtPath(path); ++count)
        path = stem + std::to_string(count) + ".png";
    return path;
}

bool HandSignView::saveSignToFile(const std::shared_ptr<UIImage>& signature) {
    CGBitmapContext file(signature->size());
    file.setFillColor(toUIColor(style.getBackgroundColor(0)));
    file.fillRect({{}, file.size()});
    signature->drawAtPoint(file, {});
    const std::string path = pathToSaveAt();
    if (!CapturedFiles::writePng(file.makeImage(), path)) return false;
    take(signature, path);
    return true;
}

void HandSignView::take(const std::shared_ptr<UIImage>& signature, const std::string& path) {
    signature_ = ImageExt::LoadImageFromUIImage(signature);
    setFilePath(path);
}

JRef<String*> HandSignView::earlier() const {
    return filePath().empty() ? earlier_ : newString(filePath());
}

void HandSignView::clearInput() {
    // Its function would hear of the next one's signature.
    RunLoop::main().cancel(std::exchange(finishTimer_, 0));
    isFinishDue_ = false;
    signature_ = nullptr;
    earlier_ = nullptr;
    CaptureBox::clearInput();
}

void HandSignView::clearPaintPlane() {
    const JRef<String*> signedBefore = earlier();
    clearInput();
    if (!showMode_) earlier_ = signedBefore;
    if (const auto pad = pad_.lock(); pad && showMode_) pad->erase();
}

void HandSignView::setCssStyleFromJS(const JRef<String*>& property, const JRef<String*>& text, int code) {
    const std::string before = property ? cText(style.get(property)) : "";
    CaptureBox::setCssStyleFromJS(property, text, code);
    if (!property || property->equals("display") || property->equals("visibility")) return;
    if (cText(style.get(property)) != before) clearPaintPlane();
}

void HandSignView::getParagraphPostParams(const JRef<LinkerHashMap*>& params) {
    const bool isSaved = showMode_ || !signature_ || NSFileManager::fileExistsAtPath(filePath());
    if (!isSaved && !disabled) saveSignToFile(std::shared_ptr(signature_->getImage()));
    CaptureBox::getParagraphPostParams(params);
}

void HandSignView::setCacheValue(const KeptValue& kept) {
    if (holds(kept)) return;
    clearInput();
    const std::string path = kept.files.empty() ? "" : kept.files.front();
    const auto signature = UIImage::imageWithData(NSFileManager::readFile(path));
    // What can't be read now is there all the same.
    if (signature || !NSFileManager::isMissing(path)) take(signature, path);
    if (const auto pad = pad_.lock()) pad->setEarlier(signature);
}
