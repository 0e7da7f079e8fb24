#include "platform/controls/EditorHost.h"

#include <QApplication>
#include <QContextMenuEvent>
#include <QFocusEvent>
#include <QGuiApplication>
#include <QInputMethod>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QPointer>
#include <QScopedValueRollback>
#include <algorithm>
#include <map>

#include "platform/controls/TypedViews.h"
#include "platform/graphics/PaintedTexts.h"
#include "platform/graphics/QtGraphics.h"
#include "platform/graphics/TextPictures.h"
#include "platform/loop/RunLoop.h"
#include "platform/scroll/UIScrollView.h"
#include "platform/views/HostedWidget.h"
#include "platform/views/KeyAnswers.h"
#include "platform/views/UIGestureRecognizer.h"

EditorHost* EditorHost::active_ = nullptr;
bool EditorHost::isAccepting_ = false;

constexpr NSTimeInterval TimeToRepeat = 1;
static QString justAccepted;  // for so long
static QPointer<QObject> composingPage;
static QString composedInPage;

/// Korean and Vietnamese input methods type what we have accepted once more, a moment later and wherever the
/// keyboard is by then. Who types the same word again sees it composed first.
static bool isTypedAlready(const QInputMethodEvent& event, bool isComposing) {
    if (!event.preeditString().isEmpty()) justAccepted.clear();
    const bool isNew = !isComposing && !event.commitString().isEmpty();
    return isNew && event.commitString() == std::exchange(justAccepted, {});
}

EditorHost::EditorHost(UIView& view) : view_(view) {}

EditorHost::~EditorHost() {
    view_.removeGestureRecognizer(longTouch_);
    if (isActive()) active_ = nullptr;
}

void EditorHost::start(QWidget* editor, std::function<CGRect()> place) {
    host_ = std::make_unique<HostedWidget>(view_, editor, std::move(place), true);
    active_ = this;
    updateLook();
    host_->onScaled = [this] { updateLook(); };
    editor->setFocus();
    longTouch_ = std::make_shared<UILongPressGestureRecognizer>(this, [this](UIGestureRecognizer& finger) {
        // The finger that lifts from an open menu would choose what lies under it.
        if (finger.state() == UIGestureRecognizerState::Ended) openMenu(finger.locationInView(&view_));
    });
    view_.addGestureRecognizer(longTouch_);
}

/// As the mouse's right button does. Of a finger the editor hears nothing itself.
void EditorHost::openMenu(CGPoint point) {
    QWidget& editor = *host_->widget();
    const QPoint at = host_->inWidget(point);
    QWidget* const inner = editor.childAt(at);
    QWidget& part = inner ? *inner : editor;
    QContextMenuEvent event(QContextMenuEvent::Other, part.mapFrom(&editor, at), editor.mapToGlobal(at));
    QCoreApplication::sendEvent(&part, &event);
}

QFont EditorHost::scaledFont(const UIFont& font) {
    QFont scaled = toQt(font);
    scaled.setPixelSize(std::max(1, static_cast<int>(font.pointSize() * HostedWidget::scale() + 0.5)));
    return scaled;
}

void EditorHost::setLook(const UIFont& font, const UIColor& color) {
    QWidget& editor = *host_->widget();
    editor.setFont(scaledFont(font));
    QPalette palette = editor.palette();
    palette.setColor(QPalette::Text, toQt(color));
    palette.setColor(QPalette::Base, Qt::transparent);
    editor.setPalette(palette);
    editor.setContextMenuPolicy(Qt::DefaultContextMenu);
}

QString EditorHost::lettersOf(const std::string& text) {
    const QString letters = QString::fromStdString(text);
    return text.starts_with("\xEF\xBB\xBF") ? QChar(QChar::ByteOrderMark) + letters : letters;
}

int EditorHost::cursorAfterChange(const QString& before, int cursor, const QString& now) {
    const QString behind = before.mid(cursor);
    if (now.endsWith(behind, Qt::CaseInsensitive)) return static_cast<int>(now.size() - behind.size());
    return std::min(cursor, static_cast<int>(now.size()));
}

bool EditorHost::noteComposing(const QInputMethodEvent& event) {
    if (isTypedAlready(event, !composed_.empty())) return false;
    KeyAnswers::typed();  // the window doesn't see the keys that an input method takes
    composed_ = event.preeditString().toStdString();
    view_.setNeedsDisplay();
    return true;
}

bool EditorHost::noteComposingInPage(QObject& page, const QInputMethodEvent& event) {
    if (active_ && active_->host_->widget() == &page) return true;  // it hears of it itself
    if (isTypedAlready(event, !composedInPage.isEmpty())) return false;
    if (composedInPage.isEmpty() && HostedWidget::isCoveredWebPage(QApplication::focusWidget())) return false;
    if (!event.preeditString().isEmpty() || !event.commitString().isEmpty()) KeyAnswers::typed();
    composingPage = &page;
    composedInPage = event.preeditString();
    return true;
}

void EditorHost::noteFocusLost(const QFocusEvent& event) {
    if (event.reason() != Qt::MouseFocusReason) return;
    RunLoop::main().callAfter(0, this, [this] { view_.resignFirstResponder(); });
}

void EditorHost::acceptComposed() {
    const QScopedValueRollback accepting(isAccepting_, true);
    const auto composed = [] {
        if (isComposing()) return QString::fromStdString(active_->composed_);
        const bool isThere = composingPage && composingPage == QGuiApplication::focusObject();
        return isThere ? composedInPage : QString();
    };
    if (!composed().isEmpty()) QGuiApplication::inputMethod()->reset();  // some type it themselves then
    if (composed().isEmpty()) return;
    QInputMethodEvent event;
    event.setCommitString(justAccepted = composed());
    QCoreApplication::sendEvent(isComposing() ? active_->host_->widget() : composingPage.data(), &event);
    static RunLoop::CallId forgetting = 0;
    RunLoop::main().cancel(forgetting);
    forgetting = RunLoop::main().callAfter(TimeToRepeat, [] { justAccepted.clear(); });
}

void EditorHost::callKeyboard() {
    QGuiApplication::inputMethod()->show();
}

UITextInputMode::Caret EditorHost::caretNow() {
    if (!active_) return {};
    QString text = active_->shownText();
    const QString composed = QString::fromStdString(active_->composed_);  // is typed when the edit ends
    const int place = active_->caret(), added = static_cast<int>(composed.size());
    text.insert(place, composed);
    return {text.toStdString(), place + added, active_->selectedFrom() + added,
            active_->view_.bounds().origin};
}

void EditorHost::goOnAt(const UITextInputMode::Caret& caret) {
    if (!active_ || !caret.place || active_->shownText().toStdString() != caret.text) return;
    active_->setCaret(*caret.place, caret.selectedFrom);
    if (auto* area = dynamic_cast<UIScrollView*>(&active_->view_)) area->setContentOffset(caret.scrolled);
}

void EditorHost::reveal(const CGRect& part) {
    if (isAccepting_) return;  // the user has gone on, to something that must stay in its place
    for (UIView* around = view_.superview(); around; around = around->superview())
        if (auto* scroller = dynamic_cast<UIScrollView*>(around))
            scroller->scrollRectToVisible(view_.convertRectToView(part, scroller), false);
}

void EditorHost::draw(CGContext& context) {
    host_->draw(context);
    if (!PaintedTexts::isRecording()) return;
    const QRectF place = toQt(textArea());
    PaintedTexts::add(context.painter(), shownText().toStdString(), place, place);
}

std::optional<int> EditorHost::emojiBefore(const QKeyEvent& key) const {
    const bool isPlain = !(key.modifiers() & ~Qt::ShiftModifier);  // others take a word, or undo
    if (key.key() != Qt::Key_Backspace || !isPlain || !composed_.empty() || selectedFrom() != caret())
        return std::nullopt;
    const std::u16string before = shownText().left(caret()).toStdU16String();
    size_t begin = 0;
    char32_t last = 0;
    for (size_t end = 0; end < before.size();) {
        begin = end;
        last = TextPictures::next(std::u16string_view(before), end);
    }
    return TextPictures::isPicture(last) ? std::optional(static_cast<int>(begin)) : std::nullopt;
}

// ---- The tab key

bool EditorHost::passTab(bool forward) {
    const auto kept = view_.shared_from_this();
    if (!delegateHandlesTab(forward)) return false;
    if (active_) active_->selectLine();  // the delegate may have chosen another
    return true;
}

bool EditorHost::giveKeyboardTo(const std::shared_ptr<UIView>& view, bool forward) {
    return view->enterByTab(forward) && showEntered();
}

bool EditorHost::showEntered() {
    if (!active_) return true;
    active_->selectLine();
    active_->reveal(active_->view_.bounds());
    return true;
}

bool EditorHost::goOnFrom(const std::shared_ptr<UIView>& view, bool forward) {
    for (auto each = view; each; each = each->superview() ? each->superview()->shared_from_this() : nullptr)
        if (each->leaveByTab(forward)) return showEntered();
    return false;
}

bool EditorHost::enterFirst(bool forward) {
    const std::shared_ptr<UIView> first = TypedViews::firstInReach(forward);
    return first && giveKeyboardTo(first, forward);
}

// ---- Typing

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

void EditorHost::composeText(const std::string& text) {
    QInputMethodEvent event(QString::fromStdString(text), {});
    if (active_) QCoreApplication::sendEvent(active_->host_->widget(), &event);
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
    // Under the lock, say. The window would get the tab key back, and send it here again, for ever.
    if (!active_->host_->widget()->isEnabled()) return false;
    sendKey(active_->host_->widget(), known->second.key, known->second.modifiers, known->second.text);
    return true;
}
