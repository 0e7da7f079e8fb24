#include "html/view/capture/code/DecodeView.h"

#include "html/view/capture/code/DecodeWindow.h"
#include "markup/AttributeSet.h"
#include "os/base/LinkerHashMap.h"

namespace {

class InputDecodeWindow : public DecodeWindow {
  public:
    explicit InputDecodeWindow(DecodeView& input) : input_(&input) {}

  private:
    void dealDecordValue() override {
        if (input_) input_->setValue(newString(result()));
    }
    WeakRef<DecodeView> input_;
};

}  // namespace

DecodeView::DecodeView(Element* of)
    : TypedDropDown(of, "decode_icon.png"),
      isEditable_(attributes->getAttribute_Bool(AttrIsneededit, false)) {
    FormControl::setValue(value->trim());
}

DecodeView::~DecodeView() = default;

// ---- Value

void DecodeView::putValue(LinkerHashMap& values, const JRef<String*>& key) {
    values.put(key, value);
}

void DecodeView::startDecode() {
    const JRef<View*> kept = this;
    finishTyping();
    if (!scanWindow_) scanWindow_ = new InputDecodeWindow(*this);
    if (HtmlPage* page = livingPage()) scanWindow_->showDecodeView(*page);
}

// ---- Look: while the user types, the editor shows the text

SizeExt DecodeView::setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) {
    const SizeExt size = CaptureField::setSize(availableWidth, availableHeight, styleWidth, styleHeight);
    placeEditor();
    return size;
}

void DecodeView::paintValue(Graphics& graphics, const RectExt& area) {
    if (!paintsText()) return;
    const bool isAsTyped = isEditable_ && style.getTextAlign(AlignLeft) == AlignLeft &&
                           style.getVerticalAlign(AlignMiddle) == AlignMiddle;
    isAsTyped ? drawText(graphics, value, area, shownInk(fontColor)) : paintLine(graphics, value, area);
}

void DecodeView::paintPrompt(Graphics& graphics, const RectExt& area) {
    if (paintsText()) CaptureField::paintPrompt(graphics, area);
}

RectExt DecodeView::clearButtonArea() const {
    return isTyping() ? RectExt() : CaptureField::clearButtonArea();
}
