#include "platform/controls/FieldEditor.h"

#include <QInputMethodEvent>
#include <QLineEdit>
#include <QProxyStyle>
#include <QTextLayout>
#include <QValidator>
#include <algorithm>
#include <cmath>
#include <optional>

#include "platform/base/Unicode.h"
#include "platform/controls/TypedViews.h"
#include "platform/controls/UITextField.h"
#include "platform/services/UIPasteboard.h"
#include "platform/views/HostedWidget.h"
#include "platform/views/UIWindow.h"

namespace {

constexpr int lineMargin = 2;  // what the editor leaves free beside its text
/// Letters. With a book that is pasted by mistake each key would take half a minute.
constexpr int mostAdded = 32'767;

/// Lines that are pasted into one line are divided by blanks there. A whole line or a cell is copied with its
/// end, which is no part of it. Some programs end a copied text with a zero, at which it would be cut later.
void joinLines(QString& text, int& cursor) {
    const auto isLineEnd = [](QChar letter) { return QStringView(u"\n\r\u2028\u2029").contains(letter); };
    const qsizetype length = text.size();
    text.replace("\r\n", "\n").remove(QChar::Null);
    cursor -= static_cast<int>(length - text.size());
    for (; cursor > 0 && cursor == text.size() && isLineEnd(text.back()); --cursor) text.chop(1);
    std::ranges::replace_if(text, isLineEnd, QChar(u' '));
}

struct SameEnds {
    qsizetype head = 0, tail = 0;
};

/// What a change has left alone at both ends. The cursor stands behind what was put in.
SameEnds sameEnds(const QString& before, const QString& now, int cursor) {
    const qsizetype shorter = std::min(now.size(), before.size());
    const qsizetype behind = now.size() - std::clamp<qsizetype>(cursor, 0, now.size());
    qsizetype head = 0, tail = 0;
    while (tail < std::min(shorter, behind) && now[now.size() - 1 - tail] == before[before.size() - 1 - tail])
        ++tail;
    while (head < shorter - tail && now[head] == before[head]) ++head;
    // An emoji that replaces another may share half of its code with it.
    if (tail > 0 && now[now.size() - tail].isLowSurrogate()) --tail;
    if (head > 0 && now[head - 1].isHighSurrogate()) --head;
    return {head, tail};
}

/// Hides a password behind the same dots as a field that isn't being edited.
class SmallDots : public QProxyStyle {
    int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                  QStyleHintReturn* answer) const override {
        if (hint == SH_LineEdit_PasswordCharacter) return u'•';
        return QProxyStyle::styleHint(hint, option, widget, answer);
    }
};

}  // namespace

/// Qt asks this about the text that a change would leave, and takes the change back when it is refused.
class FieldEditor::Guard : public QValidator {
  public:
    Guard(FieldEditor& host, QObject* parent) : QValidator(parent), host_(&host), known_(text()) {}

    void setKnown(const QString& text) { known_ = text; }

    /// The text before the last change, if that was corrected.
    std::optional<QString> takeCorrected() { return std::exchange(corrected_, {}); }

    State validate(QString& changed, int& cursor) const override {
        if (changed == known_ || !host_ || host_->isChanging_) return Acceptable;
        const QString typed = changed, before = known_;
        // A keyboard for numbers or addresses has no wide letters.
        if (host_->field_.keyboardType() != UIKeyboardType::Default)
            for (QChar& letter : changed) letter = char16_t(narrowed(letter.unicode()));
        joinLines(changed, cursor);
        const auto [head, tail] = sameEnds(known_, changed, cursor);
        const NSRange range{static_cast<int>(head), static_cast<int>(known_.size() - head - tail)};
        const std::string put = changed.mid(head, changed.size() - head - tail).toStdString();

        const std::shared_ptr<void> kept = host_->keepLine();  // what pastes goes on with it
        host_->isChanging_ = true;
        const bool allowed = host_->field_.userReplaces(range, put);
        if (!host_) return Acceptable;  // the answer ended the edit
        host_->isChanging_ = false;
        if (!host_->isActive()) return Acceptable;
        const QString now = text();
        if (!allowed && now == known_) return Invalid;
        if (now != changed) {  // another text has been set meanwhile
            cursor = cursorAfterChange(changed, cursor, now);
            changed = now;
            host_->composed_.clear();  // Qt ends it
        }
        known_ = changed;
        if (changed != typed) corrected_ = before;
        return Acceptable;
    }

  private:
    QString text() const { return lettersOf(host_->field_.text()); }
    WeakRef<FieldEditor> host_;
    mutable QString known_;
    mutable std::optional<QString> corrected_;
};

class FieldEditor::Line : public QLineEdit {
  public:
    explicit Line(FieldEditor& editor) : editor_(&editor) {}

    /// The line isn't deleted as long as somebody holds what this answers.
    std::shared_ptr<void> keep() {
        ++usesUnderWay_;
        return {this, [](Line* line) {
                    if (--line->usesUnderWay_ == 0 && line->isLetGo_) line->deleteLater();
                }};
    }

  private:
    bool isInUse() const { return editor_ && editor_->isActive(); }

    /// Return ends the edit, and a script that hears of it may ask the user something. Then the loop runs in
    /// the middle of this key, and would delete the line that is still at work.
    bool event(QEvent* event) override {
        if (event->type() == QEvent::DeferredDelete) {
            isLetGo_ = usesUnderWay_ > 0;
            return isLetGo_ || QLineEdit::event(event);
        }
        const std::shared_ptr<void> kept = keep();
        return QLineEdit::event(event);
    }

    /// Whether a script that hears of the last key is still at work, as it asks the user something. Its end
    /// would take away what was typed meanwhile.
    bool isWaiting() const { return editor_ && editor_->isChanging_; }

    /// A picture, say, would only delete what is selected.
    void keyPressEvent(QKeyEvent* event) override {
        if (isWaiting()) return;
        if (event->matches(QKeySequence::Paste) && UIPasteboard::generalPasteboard().string().empty()) return;
        const QString before = text();
        if (const auto emoji = isInUse() ? editor_->emojiBefore(*event) : std::nullopt) {
            // Each press takes one of the signs that an emoji consists of. The last one tells of all.
            const QSignalBlocker quiet(this);
            const qsizetype signs = before.mid(*emoji, cursorPosition() - *emoji).toUcs4().size();
            for (qsizetype i = 1; i < signs; ++i) backspace();
        }
        QLineEdit::keyPressEvent(event);
        // In many countries the number pad's decimal key types a comma. A field for numbers refuses it, and
        // 12,5 would become 125.
        const bool isDecimalKey = event->modifiers() & Qt::KeypadModifier && event->text() == ",";
        if (!isDecimalKey || !isInUse() || text() != before) return;
        QKeyEvent point(QEvent::KeyPress, Qt::Key_Period, event->modifiers(), ".");
        QLineEdit::keyPressEvent(&point);
    }

    void inputMethodEvent(QInputMethodEvent* event) override {
        if (isInUse() && !isWaiting() && editor_->noteComposing(*event)) QLineEdit::inputMethodEvent(event);
    }

    void mousePressEvent(QMouseEvent* event) override {
        acceptComposed();
        QLineEdit::mousePressEvent(event);
    }

    void focusOutEvent(QFocusEvent* event) override {
        QLineEdit::focusOutEvent(event);
        if (isInUse()) editor_->noteFocusLost(*event);
    }

    bool focusNextPrevChild(bool forward) override {
        if (isInUse() && !editor_->passTab(forward) && isInUse()) editor_->enterNext(forward);
        return true;
    }

    int usesUnderWay_ = 0;
    bool isLetGo_ = false;
    WeakRef<FieldEditor> editor_;
};

FieldEditor::FieldEditor(UITextField& field) : EditorHost(field), field_(field), line_(new Line(*this)) {
    line_->setFrame(false);
    if (field.isSecureTextEntry()) {
        auto* const dots = new SmallDots;
        dots->setParent(line_);
        line_->setStyle(dots);
    }
    fill(lettersOf(field.text()));
    line_->setValidator(guard_ = new Guard(*this, line_));
    QObject::connect(line_, &QLineEdit::textChanged, [this] {
        if (const auto before = guard_->takeCorrected()) repeatChange(*before);
        setText(field_.text());  // Qt takes no refused change back that undid another
        redraw();
    });
    QObject::connect(line_, &QLineEdit::cursorPositionChanged, [this] { redraw(); });
    QObject::connect(line_, &QLineEdit::selectionChanged, [this] { redraw(); });
    QObject::connect(line_, &QLineEdit::textEdited, [this] { reveal(field_.bounds()); });
    QObject::connect(line_, &QLineEdit::returnPressed, [&field] { field.userPressedReturn(); });
    start(line_, [this] { return place(); });
}

std::shared_ptr<void> FieldEditor::keepLine() {
    return static_cast<Line*>(line_)->keep();
}

/// The letters stand on the line on which the field draws them itself.
CGRect FieldEditor::place() const {
    const double scale = HostedWidget::scale();
    const CGRect text = textArea();
    const UIFont& font = field_.font();
    QTextLayout layout(line_->displayText() + QString::fromStdString(composed_),
                       line_->font());  // Chinese letters make the editor's line higher
    layout.beginLayout();
    const QTextLine letters = layout.createLine();
    layout.endLayout();
    const CGFloat height = std::round(letters.height());
    const CGFloat own = std::floor((text.size.height - font.lineHeight()) / 2) + font.ascender();
    const CGFloat editors = (text.size.height - height / scale) / 2 + line_->fontMetrics().ascent() / scale;
    // The editor would cut off what lies beyond its edges, such as the tops of Chinese letters. Outside of
    // the control it would leave a part of itself there.
    const UIView* const control = field_.superview();
    const CGRect within = control ? control->convertRectToView(control->bounds(), &field_) : field_.bounds();
    const CGRect place = text.inset(-lineMargin / scale, 0).offset(0, own - editors);
    const CGFloat beyond = std::ceil((height - text.size.height * scale) / 2 + lineMargin) / scale;
    const CGFloat room = std::min(place.origin.y - within.origin.y, within.bottom() - place.bottom());
    return place.inset(0, -std::max(0.0, std::min(beyond, room)));
}

/// Also what the editor paints beyond the field.
void FieldEditor::redraw() {
    UIView* const around = field_.superview();
    const CGFloat beyond = field_.font().lineHeight() / 2;
    if (around) around->setNeedsDisplayInRect(field_.frame().inset(-beyond, -beyond));
}

void FieldEditor::updateLook() {
    setLook(field_.font(), field_.textColor());
    line_->setEchoMode(field_.isSecureTextEntry() ? QLineEdit::Password : QLineEdit::Normal);
}

/// Whole, however long it is.
void FieldEditor::fill(const QString& text) {
    line_->setMaxLength(static_cast<int>(text.size()) + mostAdded);
    line_->setText(text);
}

/// Qt has forgotten the text before a change that was corrected, such as a paste of several lines. As a
/// change of its own it can be undone.
void FieldEditor::repeatChange(const QString& before) {
    const QString now = line_->text();
    const int cursor = line_->cursorPosition();
    const auto [head, tail] = sameEnds(before, now, cursor);
    isChanging_ = true;
    fill(before);
    line_->setSelection(static_cast<int>(head), static_cast<int>(before.size() - head - tail));
    line_->insert(now.mid(head, now.size() - head - tail));
    line_->setCursorPosition(cursor);
    isChanging_ = false;
}

void FieldEditor::setText(const std::string& text) {
    const QString now = lettersOf(text);
    // While the delegate decides the editor waits for the answer, which brings the text.
    if (isChanging_ || line_->text() == now) return;
    isChanging_ = true;
    const int cursor = cursorAfterChange(line_->text(), line_->cursorPosition(), now);
    fill(now);  // ends what is being composed
    composed_.clear();
    line_->setCursorPosition(cursor);
    guard_->setKnown(now);
    isChanging_ = false;
}

void FieldEditor::selectLine() {
    line_->selectAll();
}

void FieldEditor::moveCaretTo(CGPoint point, bool /*beginsEdit*/) {
    line_->setCursorPosition(line_->cursorPositionAt(host_->inWidget(point)));
    callKeyboard();
}

CGRect FieldEditor::textArea() const {
    return field_.textRectForBounds(field_.bounds());
}

QString FieldEditor::shownText() const {
    return line_->displayText();
}

int FieldEditor::caret() const {
    return line_->cursorPosition();
}

int FieldEditor::selectedFrom() const {
    if (!line_->hasSelectedText()) return caret();
    return line_->selectionStart() == caret() ? line_->selectionEnd() : line_->selectionStart();
}

void FieldEditor::setCaret(int place, int selectedFrom) {
    line_->setSelection(selectedFrom, place - selectedFrom);
}

bool FieldEditor::delegateHandlesTab(bool forward) {
    return field_.delegate_ && field_.delegate_->textFieldHandlesTab(field_, forward);
}

/// The tab key goes round the fields of one form, which are those with the same delegate.
void FieldEditor::enterNext(bool forward) {
    if (!field_.delegate_ || !field_.window()) return;
    std::vector<std::shared_ptr<UIView>> form = TypedViews::below(*field_.window());
    std::erase_if(form, [&](const auto& view) {
        const auto* one = dynamic_cast<const UITextField*>(view.get());
        return !one || one->delegate_.get() != field_.delegate_.get();
    });
    if (!forward) std::ranges::reverse(form);
    auto place = std::ranges::find(form, &field_, &std::shared_ptr<UIView>::get);
    if (place == form.end() || form.size() < 2) return;
    if (++place == form.end()) place = form.begin();
    giveKeyboardTo(*place, forward);
}
