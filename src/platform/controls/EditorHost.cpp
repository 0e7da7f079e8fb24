#include "platform/controls/EditorHost.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMimeData>
#include <QProxyStyle>
#include <QScrollBar>
#include <QTextBlock>
#include <QTextEdit>
#include <QTextLayout>
#include <QValidator>
#include <algorithm>
#include <cmath>
#include <map>
#include <vector>

#include "platform/controls/UITextField.h"
#include "platform/controls/UITextView.h"
#include "platform/device/NSString.h"
#include "platform/device/UIApplication.h"
#include "platform/graphics/PaintedTexts.h"
#include "platform/graphics/QtGraphics.h"
#include "platform/scroll/UIScrollView.h"
#include "platform/views/HostedWidget.h"
#include "platform/views/TouchDispatcher.h"
#include "platform/views/UIWindow.h"

EditorHost* EditorHost::active_ = nullptr;

namespace {

constexpr int lineMargin = 2;  // what the editor leaves free beside its text

void setLook(QWidget& editor, const UIFont& font, const UIColor& color) {
    QFont scaled = toQt(font);
    scaled.setPixelSize(std::max(1, static_cast<int>(font.pointSize() * HostedWidget::scale() + 0.5)));
    editor.setFont(scaled);
    QPalette palette = editor.palette();
    palette.setColor(QPalette::Text, toQt(color));
    palette.setColor(QPalette::Base, Qt::transparent);
    editor.setPalette(palette);
    editor.setContextMenuPolicy(Qt::DefaultContextMenu);
}

/// Where the cursor stands when a text takes the place of another one: in front of what was behind it.
int cursorAfterChange(const QString& before, int cursor, const QString& now) {
    const QString behind = before.mid(cursor);
    if (now.endsWith(behind, Qt::CaseInsensitive)) return static_cast<int>(now.size() - behind.size());
    return std::min(cursor, static_cast<int>(now.size()));
}

/// Chinese input methods type wide forms of letters, digits and points. A keyboard for numbers or addresses
/// has none, so there they stand for the usual ones.
void narrow(QString& text) {
    for (QChar& letter : text) {
        if (letter >= u'！' && letter <= u'～') letter = QChar(letter.unicode() - u'！' + u'!');
        if (letter == u'。') letter = u'.';
    }
}

/// Lines that are pasted into one line are divided by blanks there.
void joinLines(QString& text, int& cursor) {
    const qsizetype length = text.size();
    text.replace("\r\n", " ");
    cursor -= static_cast<int>(length - text.size());
    for (const char16_t lineEnd : {u'\n', u'\r', u'\u2028', u'\u2029'}) text.replace(lineEnd, u' ');
}

/// The views below this one that can have the keyboard, in the order in which people read them.
std::vector<std::shared_ptr<UIView>> typedInto(const UIView& top) {
    std::vector<std::shared_ptr<UIView>> found;
    for (const auto& view : top.subviews()) {
        if (view->isHidden()) continue;
        if (view->canBecomeFirstResponder()) found.push_back(view);
        std::ranges::move(typedInto(*view), std::back_inserter(found));
    }
    return found;
}

/// Whether a finger gets at the view, after scrolling up or down if need be.
bool isInReach(const UIView& view) {
    const UIView* seen = &view;
    CGRect area = view.bounds();
    const UIView* inner = &view;
    for (const UIView* outer = view.superview(); outer; inner = outer, outer = outer->superview()) {
        area = inner->convertRectToView(area, outer);
        const CGRect part = outer->bounds();
        const CGFloat y = std::max(part.origin.y, std::min(area.origin.y, part.bottom() - area.size.height));
        if (y == area.origin.y || !dynamic_cast<const UIScrollView*>(outer)) continue;
        area.origin.y = y;
        seen = outer;
    }
    const auto hit = TouchDispatcher::viewAt(inner->convertPointToView(area.center(), nullptr));
    return hit && hit->isDescendantOfView(seen);
}

/// Hides a password behind the same dots as a field that isn't being edited.
class SmallDots : public QProxyStyle {
    int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                  QStyleHintReturn* answer) const override {
        if (hint == SH_LineEdit_PasswordCharacter) return u'•';
        return QProxyStyle::styleHint(hint, option, widget, answer);
    }
};

void reveal(const UIView& view, const CGRect& part) {
    for (UIView* around = view.superview(); around; around = around->superview())
        if (auto* scroller = dynamic_cast<UIScrollView*>(around))
            scroller->scrollRectToVisible(view.convertRectToView(part, scroller), false);
}

}  // namespace

/// Qt asks this about the text that a change would leave, and takes the change back when it is refused.
class EditorHost::Guard : public QValidator {
  public:
    Guard(EditorHost& host, QObject* parent) : QValidator(parent), host_(&host), known_(text()) {}

    void setKnown(const QString& text) { known_ = text; }

    State validate(QString& changed, int& cursor) const override {
        if (changed == known_ || !host_ || host_->asking_) return Acceptable;
        if (host_->field_->keyboardType() != UIKeyboardType::Default) narrow(changed);
        joinLines(changed, cursor);
        const qsizetype shorter = std::min(changed.size(), known_.size());
        // What the change left alone at both ends. The cursor stands behind what was put in.
        qsizetype head = 0, tail = 0;
        const qsizetype behind = changed.size() - std::clamp<qsizetype>(cursor, 0, changed.size());
        while (tail < std::min(shorter, behind) &&
               changed[changed.size() - 1 - tail] == known_[known_.size() - 1 - tail])
            ++tail;
        while (head < shorter - tail && changed[head] == known_[head]) ++head;
        const NSRange range{static_cast<int>(head), static_cast<int>(known_.size() - head - tail)};
        const std::string put = changed.mid(head, changed.size() - head - tail).toStdString();

        host_->asking_ = true;
        const bool allowed = host_->field_->userReplaces(range, put);
        if (!host_) return Acceptable;  // the answer ended the edit
        host_->asking_ = false;
        if (active_ != host_.get()) return Acceptable;
        const QString now = text();
        if (!allowed && now == known_) return Invalid;
        if (now != changed) {  // another text has been set meanwhile
            cursor = cursorAfterChange(changed, cursor, now);
            changed = now;
        }
        known_ = changed;
        return Acceptable;
    }

  private:
    QString text() const { return QString::fromStdString(host_->field_->text()); }
    WeakRef<EditorHost> host_;
    mutable QString known_;
};

/// The tab key goes round the fields of one form, which are those with the same delegate.
class EditorHost::Line : public QLineEdit {
    void inputMethodEvent(QInputMethodEvent* event) override {
        if (active_ && active_->line_ == this) active_->noteComposing(*event);
        QLineEdit::inputMethodEvent(event);
    }

    bool focusNextPrevChild(bool forward) override {
        if (!active_ || active_->line_ != this || passTab(forward)) return true;
        UITextField& field = *active_->field_;
        if (!field.delegate_ || !field.window()) return true;
        std::vector<std::shared_ptr<UIView>> form = typedInto(*field.window());
        std::erase_if(form, [&](const auto& view) {
            const auto* one = dynamic_cast<const UITextField*>(view.get());
            return !one || one->delegate_.get() != field.delegate_.get();
        });
        if (!forward) std::ranges::reverse(form);
        auto place = std::ranges::find(form, &field, &std::shared_ptr<UIView>::get);
        if (place == form.end() || form.size() < 2) return true;
        if (++place == form.end()) place = form.begin();
        giveKeyboardTo(*place);
        return true;
    }
};

class EditorHost::Page : public QTextEdit {
    void inputMethodEvent(QInputMethodEvent* event) override {
        if (active_ && active_->page_ == this) active_->noteComposing(*event);
        QTextEdit::inputMethodEvent(event);
    }

    bool focusNextPrevChild(bool forward) override {
        return active_ && active_->page_ == this && passTab(forward);
    }

    /// Pasted lines look like typed ones, and are as far apart.
    void insertFromMimeData(const QMimeData* source) override {
        textCursor().insertText(source->text());
        ensureCursorVisible();
    }

    /// What is left of a turn that has reached the last line doesn't go on to the page behind.
    void wheelEvent(QWheelEvent* event) override {
        const int line = verticalScrollBar()->value();
        QTextEdit::wheelEvent(event);
        const bool goesOn = turned_.isValid() && turned_.elapsed() < wheelRest;
        if (line == verticalScrollBar()->value() && !goesOn) return;
        turned_.start();
        event->accept();
    }

    static constexpr int wheelRest = 300;  // milliseconds
    QElapsedTimer turned_;
};

/// As on any desktop, what is typed next replaces the text of a line.
void EditorHost::selectLine() {
    if (active_ && active_->line_) active_->line_->selectAll();
}

bool EditorHost::giveKeyboardTo(const std::shared_ptr<UIView>& view) {
    if (!view->becomeFirstResponder()) return false;
    selectLine();
    reveal(*view, view->bounds());
    return true;
}

bool EditorHost::enterFirst(bool forward) {
    std::vector<std::shared_ptr<UIView>> views;
    for (const auto& window : UIApplication::sharedApplication().windows())
        std::ranges::move(typedInto(*window), std::back_inserter(views));
    if (!forward) std::ranges::reverse(views);
    const auto first = std::ranges::find_if(views, [](const auto& view) { return isInReach(*view); });
    return first != views.end() && giveKeyboardTo(*first);
}

bool EditorHost::passTab(bool forward) {
    UITextField* const field = active_->field_;
    UITextView* const area = active_->area_;
    const auto kept = field ? field->shared_from_this() : area->shared_from_this();
    const bool isHandled =
        field ? field->delegate_ && field->delegate_->textFieldHandlesTab(*field, forward)
              : area->textDelegate_ && area->textDelegate_->textViewHandlesTab(*area, forward);
    if (isHandled) selectLine();
    return isHandled;
}

EditorHost::EditorHost(UITextField& field) : field_(&field), line_(new Line) {
    line_->setFrame(false);
    if (field.isSecureTextEntry()) {
        auto* const dots = new SmallDots;
        dots->setParent(line_);
        line_->setStyle(dots);
    }
    line_->setText(QString::fromStdString(field.text()));
    line_->setValidator(new Guard(*this, line_));
    host_ = std::make_unique<HostedWidget>(field, line_, [&field, line = line_] {
        const double scale = HostedWidget::scale();
        const CGRect text = field.textRectForBounds(field.bounds());
        // The letters stand on the line on which the field draws them itself.
        const UIFont& font = field.font();
        QTextLayout layout(line->displayText(),
                           line->font());  // Chinese letters make the editor's line higher
        layout.beginLayout();
        const QTextLine letters = layout.createLine();
        layout.endLayout();
        const CGFloat height = std::round(letters.height());
        const CGFloat own = std::floor((text.size.height - font.lineHeight()) / 2) + font.ascender();
        const CGFloat editors =
            (text.size.height - height / scale) / 2 + line->fontMetrics().ascent() / scale;
        return text.inset(-lineMargin / scale, 0).offset(0, own - editors);
    });
    QObject::connect(line_, &QLineEdit::textChanged, [&field] { field.setNeedsDisplay(); });
    QObject::connect(line_, &QLineEdit::cursorPositionChanged, [&field] { field.setNeedsDisplay(); });
    QObject::connect(line_, &QLineEdit::selectionChanged, [&field] { field.setNeedsDisplay(); });
    QObject::connect(line_, &QLineEdit::textEdited, [this] { revealCaret(); });
    QObject::connect(line_, &QLineEdit::returnPressed, [&field] { field.userPressedReturn(); });
    start();
}

EditorHost::EditorHost(UITextView& area) : area_(&area), page_(new Page) {
    page_->setFrameShape(QFrame::NoFrame);
    page_->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    page_->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    page_->setAcceptRichText(false);
    page_->document()->setDocumentMargin(0);
    page_->viewport()->setAutoFillBackground(false);
    page_->setPlainText(QString::fromStdString(area.text()));
    page_->moveCursor(QTextCursor::End);
    host_ = std::make_unique<HostedWidget>(area, page_, [&area] { return area.textRect(); });
    QObject::connect(page_, &QTextEdit::textChanged, [this, &area] {
        area.setNeedsDisplay();
        if (!asking_) area.userTyped(page_->toPlainText().toStdString());
    });
    QObject::connect(page_, &QTextEdit::cursorPositionChanged, [this, &area] {
        area.setNeedsDisplay();
        if (!asking_) revealCaret();
    });
    QObject::connect(page_->verticalScrollBar(), &QScrollBar::valueChanged,
                     [&area] { area.setNeedsDisplay(); });
    start();
}

EditorHost::~EditorHost() {
    if (active_ == this) active_ = nullptr;
}

void EditorHost::noteComposing(const QInputMethodEvent& event) {
    isComposing_ = !event.preeditString().isEmpty();
    field_ ? field_->setNeedsDisplay() : area_->setNeedsDisplay();
}

void EditorHost::start() {
    active_ = this;
    updateLook();
    host_->onScaled = [this] { updateLook(); };
    host_->widget()->setFocus();
}

void EditorHost::updateLook() {
    if (field_) {
        setLook(*line_, field_->font(), field_->textColor());
        line_->setEchoMode(field_->isSecureTextEntry() ? QLineEdit::Password : QLineEdit::Normal);
    } else {
        setLook(*page_, area_->font(), area_->textColor());
        spaceLines();
    }
}

/// Lines are as far apart as the area draws them itself, Chinese ones too.
void EditorHost::spaceLines() {
    QTextBlockFormat lines;
    lines.setLineHeight(area_->font().lineHeight() * HostedWidget::scale(), QTextBlockFormat::FixedHeight);
    page_->setUndoRedoEnabled(false);  // not a change of the user's
    QTextCursor all(page_->document());
    all.select(QTextCursor::Document);
    all.mergeBlockFormat(lines);
    page_->setUndoRedoEnabled(true);
}

void EditorHost::revealCaret() {
    if (field_) return reveal(*field_, field_->bounds());
    const CGPoint corner = area_->textRect().origin;
    const QRect caret = page_->cursorRect();
    const double scale = HostedWidget::scale();
    reveal(*area_, {corner.x + caret.x() / scale, corner.y + caret.y() / scale, 1, caret.height() / scale});
}

void EditorHost::setText(const std::string& text) {
    if (asking_) return;  // the editor takes it when the question is answered
    const QString now = QString::fromStdString(text);
    asking_ = true;
    if (line_ && line_->text() != now) {
        const int cursor = cursorAfterChange(line_->text(), line_->cursorPosition(), now);
        line_->setText(now);
        line_->setCursorPosition(cursor);
        static_cast<Guard*>(const_cast<QValidator*>(line_->validator()))->setKnown(now);
    } else if (page_ && page_->toPlainText() != now) {
        const int cursor = cursorAfterChange(page_->toPlainText(), page_->textCursor().position(), now);
        page_->setPlainText(now);
        spaceLines();
        setSelectedRange({cursor, 0});
    }
    asking_ = false;
}

void EditorHost::setSelectedRange(NSRange range) {
    if (line_) {
        line_->setCursorPosition(range.location);
        if (range.length > 0) line_->setSelection(range.location, range.length);
        return;
    }
    QTextCursor cursor = page_->textCursor();
    cursor.setPosition(range.location);
    cursor.setPosition(range.location + range.length, QTextCursor::KeepAnchor);
    page_->setTextCursor(cursor);
}

void EditorHost::moveCaretTo(CGPoint point) {
    const QPoint place = host_->inWidget(point);
    if (line_) return line_->setCursorPosition(line_->cursorPositionAt(place));
    asking_ = true;                         // the page stays where it is under the finger
    page_->moveCursor(QTextCursor::Start);  // from where areas draw their text themselves
    page_->setTextCursor(page_->cursorForPosition(place));
    asking_ = false;
}

void EditorHost::draw(CGContext& context) {
    host_->draw(context);
    if (!PaintedTexts::isRecording()) return;
    const QRectF place = toQt(field_ ? field_->textRectForBounds(field_->bounds()) : area_->textRect());
    const QString shown = line_ ? line_->displayText() : page_->toPlainText();
    PaintedTexts::add(context.painter(), shown.toStdString(), place, place);
}

static void sendKey(QWidget* editor, int key, Qt::KeyboardModifiers modifiers, const QString& text) {
    QKeyEvent press(QEvent::KeyPress, key, modifiers, text);
    QCoreApplication::sendEvent(editor, &press);
}

bool EditorHost::typeText(const std::string& text) {
    const QString all = QString::fromStdString(text);
    for (const char32_t character : all.toStdU32String()) {
        if (!active_) return false;
        sendKey(active_->host_->widget(), 0, Qt::NoModifier, QString::fromUcs4(&character, 1));
    }
    return active_ != nullptr;
}

bool EditorHost::pressKey(const std::string& name) {
    struct Key {
        int key;
        Qt::KeyboardModifiers modifiers;
        const char* text;
    };
    static const std::map<std::string, Key> keys = {
        {"Return", {Qt::Key_Return, Qt::NoModifier, "\r"}},
        {"Tab", {Qt::Key_Tab, Qt::NoModifier, "\t"}},
        {"Backtab", {Qt::Key_Backtab, Qt::ShiftModifier, ""}},
        {"Backspace", {Qt::Key_Backspace, Qt::NoModifier, ""}},
        {"Delete", {Qt::Key_Delete, Qt::NoModifier, ""}},
        {"Up", {Qt::Key_Up, Qt::NoModifier, ""}},
        {"Down", {Qt::Key_Down, Qt::NoModifier, ""}},
        {"Left", {Qt::Key_Left, Qt::NoModifier, ""}},
        {"Right", {Qt::Key_Right, Qt::NoModifier, ""}},
        {"Home", {Qt::Key_Home, Qt::NoModifier, ""}},
        {"End", {Qt::Key_End, Qt::NoModifier, ""}},
        {"SelectAll", {Qt::Key_A, Qt::ControlModifier, ""}},
        {"Copy", {Qt::Key_C, Qt::ControlModifier, ""}},
        {"Paste", {Qt::Key_V, Qt::ControlModifier, ""}},
        {"Cut", {Qt::Key_X, Qt::ControlModifier, ""}},
        {"Undo", {Qt::Key_Z, Qt::ControlModifier, ""}},
    };
    if (!active_ && (name == "Tab" || name == "Backtab")) return enterFirst(name == "Tab");
    const auto known = keys.find(name);
    if (!active_ || known == keys.end()) return false;
    sendKey(active_->host_->widget(), known->second.key, known->second.modifiers, known->second.text);
    return true;
}
