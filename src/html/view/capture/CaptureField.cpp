#include "html/view/capture/CaptureField.h"

#include <set>

#include "html/HtmlPage.h"
#include "html/js/engine/JScript.h"
#include "html/view/capture/CapturedFiles.h"
#include "html/view/core/RowsAtWork.h"
#include "html/view/form/FormValues.h"
#include "markup/AttributeSet.h"
#include "os/global/Global.h"
#include "os/graphics/Graphics.h"
#include "os/graphics/Palette.h"
#include "os/image/ImageExt.h"
#include "os/utils/Sizes.h"
#include "view/cache/CacheManager.h"

namespace {
std::set<CaptureField*>& allFields = *new std::set<CaptureField*>;  // pages may go after it
}  // namespace

CaptureField::CaptureField(Element* of, const char* icon)
    : DropDownControl(of, icon ? icon : ""), hasButton_(icon != nullptr) {
    allFields.insert(this);
}

CaptureField::~CaptureField() {
    allFields.erase(this);
}

// ---- Value

void CaptureField::setFilePath(const std::string& path) {
    filePath_ = path;
    CapturedFiles::keepFor(getPage(), path);
    FormControl::setValue(newString("tempfilepath:" + path));
}

void CaptureField::makeRoomAt(const std::string& path, const CaptureField* writer) {
    for (CaptureField* const field : allFields) {
        if (field == writer || field->filePath_ != path) continue;
        if (const auto copy = CacheManager::takeFiles({path}, "data/tmp")) field->setFilePath(copy->front());
    }
}

void CaptureField::clearInput() {
    filePath_.clear();
    FormControl::setValue(nullptr);
}

bool CaptureField::isValidateViewSuccess() {
    return !getAttribute(AttrValidate)->equalsIgnoreCase("required") || !isEmpty(value);
}

void CaptureField::getParagraphPostParams(const JRef<LinkerHashMap*>& params) {
    if (disabled) return;
    if (!isValidateViewSuccess()) {
        Global::getGlobal()->setCanFormSubmitData(false);
        onValueRefused();
        return;
    }
    if (const JRef<String*> key = getAttribute(AttrName); !isEmpty(key)) putValue(*params, key);
}

void CaptureField::putValue(LinkerHashMap& values, const JRef<String*>& key) {
    FormValues::putFile(values, key, filePath_);
}

std::optional<KeptValue> CaptureField::getCacheValue() {
    return filePath_.empty() ? FormValues::kept(value, getAppId()) : KeptValue{"", {filePath_}};
}

bool CaptureField::savedCallback(const JRef<String*>& path) {
    const JRef<HtmlPage*> page = livingPage();
    const JRef<String*> functionName = getAttribute(AttrSavedcallback);
    if (isEmpty(path) || !page || !page->script || isEmpty(functionName)) return false;
    const JRef<JScript*> script = page->script;
    const ScriptObject function = script->namedFunction(functionName);
    if (!function) return false;
    const RowsAtWork rows(this);
    script->CallJSFunction(function, {path});
    return true;
}

JRef<String*> CaptureField::getPrompt() const {
    return getAttribute(AttrPrompt);
}

void CaptureField::setPrompt(const JRef<String*>& prompt) {
    attributes->setAttribute(AttrPrompt, prompt);
    redrawSelf();
}

// ---- Look

void CaptureField::initCssProperties() {
    DropDownControl::initCssProperties();
    if (!hasButton_) {
        buttonLocation = ButtonLocation::None;
    } else if (buttonLocation == ButtonLocation::None) {
        buttonLocation = ButtonLocation::Right;  // a photo or a code can't be fetched without it
    }
}

void CaptureField::loadImages() {
    if (hasButton_) DropDownControl::loadImages();
    clearImage_ = getJImageFromBundle(clearButtonImage(false));
    pressedClearImage_ = getJImageFromBundle(clearButtonImage(true));
}

SizeExt CaptureField::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    return takeSize(styleWidth, styleHeight, availableWidth,
                    std::max(Utils::getPixelByDp(ButtonDp), paddedLineHeight()));
}

const char* CaptureField::clearButtonImage(bool pressed) const {
    return pressed ? "clearbtn_selected.png" : "clearbtn.png";
}

RectExt CaptureField::clearButtonArea() const {
    if (!getAttribute(AttrIsshowclear)->equalsIgnoreCase("true") || !hasContent()) return {};
    return clearSignArea();
}

unsigned CaptureField::promptColor() const {
    return shownInk(style.getPromptcolor(Palette::DisabledText));
}

void CaptureField::paintPrompt(Graphics& graphics, const RectExt& area) {
    graphics.drawSingleLineString(font, getPrompt(), area, promptColor(), AlignLeft,
                                  style.getVerticalAlign(AlignMiddle));
}

void CaptureField::paintLine(Graphics& graphics, const JRef<String*>& text, const RectExt& area) const {
    graphics.drawSingleLineString(font, text, area, shownInk(fontColor), style.getTextAlign(AlignLeft),
                                  style.getVerticalAlign(AlignMiddle));
}

void CaptureField::paintFitted(Graphics& graphics, const JRef<ImageExt*>& image, const RectExt& area) {
    if (!image || image->getWidth() <= 0 || image->getHeight() <= 0) return;
    const double zoom =
        std::min(double(area.width) / image->getWidth(), double(area.height) / image->getHeight());
    if (zoom <= 0) return;
    const int width = std::lround(image->getWidth() * zoom), height = std::lround(image->getHeight() * zoom);
    graphics.drawImage(
        image, {area.x + (area.width - width) / 2, area.y + (area.height - height) / 2, width, height});
}

void CaptureField::paintContent(Graphics& graphics, const RectExt& textArea) {
    const RectExt clear = clearButtonArea();
    RectExt area = textArea;
    if (clear.width > 0 && hasButton_)
        area.width = std::clamp(clear.x - Utils::getPixelByDp(ClearGapDp) - area.x, 0, area.width);
    if (hasContent()) {
        paintValue(graphics, area);
    } else {
        paintPrompt(graphics, area);
    }
    if (clear.width > 0) graphics.drawImage(isPressed(ClearPart) ? pressedClearImage_ : clearImage_, clear);
}

// ---- Touches

int CaptureField::partAt(PointExt point) {
    if (!isUsable()) return DeadPart;
    if (buttonArea().contains(point.x, point.y)) return ButtonPart;
    return meansSign(point, clearButtonArea()) ? ClearPart : ContentPart;
}

void CaptureField::onTap(int part) {
    if (!livingPage()) return;
    if (part == ButtonPart) fetch();
    if (part == ContentPart) onContentTap();
    if (part == ClearPart) clearInput();
}
