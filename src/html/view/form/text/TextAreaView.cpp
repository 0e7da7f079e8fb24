#include "html/view/form/text/TextAreaView.h"

#include "html/HtmlPage.h"
#include "markup/AttributeSet.h"
#include "os/base/Integer.h"
#include "os/global/Global.h"
#include "os/graphics/Graphics.h"
#include "os/utils/Colours.h"

namespace {
constexpr int DefaultRows = 5;
constexpr int DefaultColumns = 20;
constexpr int EditorMargin = 8;  // what a UITextView leaves around its text
}  // namespace

TextAreaView::TextAreaView(Element* of) : TextControl(of), rows_(attributes->getAttribute_Int(AttrRows, 0)) {
    if (rows_ < 1) rows_ = DefaultRows;
}

TextAreaView::~TextAreaView() {
    TextAreaView::closeEditor();
}

void TextAreaView::setRows(int rows) {
    rows_ = rows;
    attributes->setAttribute(AttrRows, new Integer(rows));
    onStyleChanged(true);
}

int TextAreaView::getCols() const {
    return attributes->getAttribute_Int(AttrCols, DefaultColumns);
}

void TextAreaView::setCols(int columns) {
    attributes->setAttribute(AttrCols, new Integer(columns));
}

// ---- Size and painting

SizeExt TextAreaView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    constexpr int MostRows = 10000;
    const int textHeight = std::clamp(rows_, 0, MostRows) * lineHeight();
    const SizeExt size =
        takeSize(styleWidth, styleHeight, availableWidth, paddingTop + textHeight + paddingBottom);
    placeEditor();
    return size;
}

RectExt TextAreaView::textArea() const {
    // The height counts whole lines between the paddings, so the border takes none of it.
    const RectExt inner = innerArea({0, 0, rect.width, rect.height});
    const RectExt lines = padded({0, 0, rect.width, rect.height});
    return {inner.x, lines.y, inner.width, lines.height - keyboardShift_};
}

CGRect TextAreaView::editorFrame() const {
    RectExt frame = textArea();
    frame.zoom(EditorMargin);
    return frame.GetCGRect();
}

void TextAreaView::paint(Graphics* graphics, const RectExt& whole) {
    const RectExt area(whole.x, whole.y, whole.width, whole.height - keyboardShift_), text = textArea();
    beginBackground(*graphics, area);
    updateViewer();
    if (paintsText() && !viewer_ && text.width > 0) {
        const JRef<String*> shown = showsPrompt() ? getPrompt() : value;
        text_.draw(*graphics->getContext(), cText(shown), text.GetCGRect(), font->getSysFont(),
                   toUIColor(shownTextColor()), style.getVerticalAlign(AlignTop) == AlignMiddle);
    }
    finishBackground(*graphics, area);
}

void TextAreaView::updateViewer() {
    if (isUsable() || isEditing() || !sysView) {
        if (const auto viewer = std::exchange(viewer_, nullptr)) viewer->removeFromSuperview();
        return;
    }
    if (!viewer_) {
        viewer_ = std::make_shared<UITextView>();
        viewer_->setBackgroundColor(UIColor::clearColor());
        viewer_->setEditable(false);
        sysView->addSubview(viewer_);
    }
    // Each of the setters asks for another paint.
    const std::string text = cText(showsPrompt() ? getPrompt() : value);
    const UIColor color = toUIColor(shownTextColor());
    if (viewer_->frame() != editorFrame()) viewer_->setFrame(editorFrame());
    if (viewer_->font() != font->getSysFont()) viewer_->setFont(font->getSysFont());
    if (viewer_->textColor() != color) viewer_->setTextColor(color);
    if (viewer_->text() != text) viewer_->setText(text);
}

// ---- Editing

bool TextAreaView::openEditor() {
    const std::shared_ptr<UITextView> editor = Global::getGlobal()->getUITextView();
    editor->resignFirstResponder();  // ends the edit of another area
    if (!sysView || !sysView->window()) return false;
    editor_ = editor;
    editor->setBackgroundColor(UIColor::clearColor());
    editor->setText(value->str());
    editor->setKeyboardType(validation.asksForNumbers() ? UIKeyboardType::NumbersAndPunctuation
                                                        : UIKeyboardType::Default);
    editor->setDelegate(WeakRef<UITextViewDelegate>(&delegate_));
    delegate_.setModuleview(WeakRef<Module>(this));
    sysView->addSubview(editor);
    placeEditor();
    if (editor->becomeFirstResponder()) return true;
    closeEditor();
    return false;
}

void TextAreaView::finishEditor() {
    if (const std::shared_ptr<UITextView> editor = editor_) editor->resignFirstResponder();
}

void TextAreaView::closeEditor() {
    delegate_.setModuleview(nullptr);
    const std::shared_ptr<UITextView> editor = std::exchange(editor_, nullptr);
    if (!editor) return;
    editor->resignFirstResponder();
    editor->removeFromSuperview();
    editor->setText("");
    if (std::exchange(keyboardShift_, 0) && sysView) sysView->setFrame(rect.GetCGRect());
}

void TextAreaView::showInEditor(const JRef<String*>& text) {
    if (editor_->text() != text->str()) editor_->setText(text->str());
}

void TextAreaView::moveCaretTo(CGPoint point) {
    const CGPoint corner = editorFrame().origin;
    editor_->moveCaretTo({point.x - corner.x, point.y - corner.y});
}

void TextAreaView::placeEditor() {
    if (!editor_) return;
    // Once the edit has begun, the delegate keeps the editor in a scroll view of its own.
    UIView* holder = editor_->superview();
    const bool isHeld = holder && holder != sysView.get();
    if (isHeld) holder->setFrame(editorFrame());
    editor_->setFrame(isHeld ? CGRect({0, 0}, editorFrame().size) : editorFrame());
    // A script may have changed the style meanwhile.
    const UIColor color = toUIColor(fontColor);
    if (editor_->font() != font->getSysFont()) editor_->setFont(font->getSysFont());
    if (editor_->textColor() != color) editor_->setTextColor(color);
}

CGFloat TextAreaView::topBarsBottom() const {
    CGFloat bottom = 0;
    HtmlPage* page = getPage();
    if (!page) return bottom;
    for (const View* bar : {page->titleView.get(), page->getSingleView(TagHeader).get()}) {
        const UIView* native = bar ? bar->sysView.get() : nullptr;
        if (native && native->window())
            bottom = std::max(bottom, native->convertRectToView(native->bounds(), nullptr).bottom());
    }
    return bottom;
}

void TextAreaView::makeRoomForKeyboard(int height) {
    ensureShow(height);
    if (height <= 0 || keyboardShift_ > 0) return;
    // A tall area has now slid under the top bars, where its first lines couldn't be read.
    const int hidden = static_cast<int>(topBarsBottom() - sysView->convertPointToView({0, 0}, nullptr).y);
    if (hidden <= 0 || hidden + lineHeight() > textArea().height) return;
    keyboardShift_ = hidden;
    stayBelowTopBars();
    placeEditor();
    redrawSelf();
}

void TextAreaView::stayBelowTopBars() {
    if (keyboardShift_ <= 0 || !sysView) return;
    const int height = std::max(0, rect.height - keyboardShift_);
    sysView->setFrame(CGRect(rect.x, rect.y + keyboardShift_, rect.width, height));
}

void TextAreaView::createSysView() {
    TextControl::createSysView();
    stayBelowTopBars();
}

void TextAreaView::moveToNewPosition(RectExt to) {
    TextControl::moveToNewPosition(to);
    stayBelowTopBars();
}
