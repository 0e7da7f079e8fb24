#include "html/view/capture/code/DecodeView.h"

#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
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
    : CaptureField(of, "decode_icon.png"), isEditable_(attributes->getAttribute_Bool(AttrIsneededit, false)) {
    FormControl::setValue(value->trim());
}

DecodeView::~DecodeView() = default;

// ---- Value

void DecodeView::setValue(const JRef<String*>& text) {
    FormControl::setValue(text);
    editor_.show(value);
}

void DecodeView::setCacheValue(const JRef<String*>& cached) {
    if (cached) setValue(cached);
}

void DecodeView::putValue(LinkerHashMap& values, const JRef<String*>& key) {
    values.put(key, value);
}

void DecodeView::startDecode() {
    const JRef<View*> kept = this;
    editor_.finish();
    if (!scanWindow_) scanWindow_ = new InputDecodeWindow(*this);
    scanWindow_->showDecodeView(getAppId());
}

// ---- Look: while the user types, the editor shows the text

SizeExt DecodeView::setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) {
    const SizeExt size = CaptureField::setSize(availableWidth, availableHeight, styleWidth, styleHeight);
    editor_.moveTo(editorFrame());
    return size;
}

void DecodeView::paintValue(Graphics& graphics, const RectExt& area) {
    if (!editor_.isOpen()) paintLine(graphics, value, area);
}

void DecodeView::paintPrompt(Graphics& graphics, const RectExt& area) {
    if (!editor_.isOpen()) CaptureField::paintPrompt(graphics, area);
}

RectExt DecodeView::clearButtonArea() const {
    return editor_.isOpen() ? RectExt() : CaptureField::clearButtonArea();
}

// ---- Editing

void DecodeView::onContentTap() {
    if (!isEditable_ || editor_.isOpen()) return;
    editor_.prepare(*this, editorFrame(), value);
    editor_.begin();
    redrawSelf(false);
}

void DecodeView::setFocus(bool hasFocus) {
    View::setFocus(hasFocus);
    if (!hasFocus) editor_.finish();
}

void DecodeView::setDisabled(bool isDisabled) {
    View::setDisabled(isDisabled);
    if (isDisabled) editor_.finish();
}

void DecodeView::removeFromSuperView() {
    if (editor_.isOpen()) closeEditor();
    View::removeFromSuperView();
}

void DecodeView::closeEditor() {
    editor_.close();
    View::setFocus(false);
    if (HtmlPage* page = livingPage()) page->moveTo(0, this);
}

int DecodeView::handleOtherEvent(EventObj& event) {
    if (!editor_.isOpen()) return 0;  // a key is reported a moment late, perhaps after the end
    switch (event.typeId) {
        case EventTextChange:
            FormControl::setValue(static_cast<TextChangeEvent&>(event).text);
            return 1;
        case EventEditorFinish:
            closeEditor();
            setValue(newString(static_cast<EditorFinishEvent&>(event).text.value_or("")));
            return 1;
        case EventKeyboardShow:
            ensureShow(static_cast<KeyboardShowEvent&>(event).height);
            return 1;
        default:
            return 0;
    }
}
