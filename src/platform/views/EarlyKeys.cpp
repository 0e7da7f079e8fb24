#include "platform/views/EarlyKeys.h"

#include <QKeyEvent>

#include "platform/views/KeyAnswers.h"

namespace {

// Seconds.
constexpr double LongestWay = 1;     // of a page, from the key that calls it, too
constexpr double TypingPause = 1;    // who types on hasn't looked yet
constexpr double CaretPause = 0.15;  // a page gives it once it has come
constexpr double ReturnPause = 0.1;  // until a page begins to come
constexpr double ShortestPause = 0.02;

bool isReturn(const QKeyEvent& key) {
    return key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
}

bool isTab(const QKeyEvent& key) {
    return key.key() == Qt::Key_Tab || key.key() == Qt::Key_Backtab;
}

bool isLetter(const QKeyEvent& key) {
    const bool isCommand = key.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
    return !isCommand && !key.text().isEmpty() && key.text().at(0).isPrint();
}

/// To a box or a list, unless a field has the caret.
bool isAnswer(const QKeyEvent& key) {
    return isReturn(key) || key.key() == Qt::Key_Escape || key.key() == Qt::Key_Up ||
           key.key() == Qt::Key_Down;
}

bool isPress(const QKeyEvent& key) {
    const bool isModifier =
        (key.key() >= Qt::Key_Shift && key.key() <= Qt::Key_ScrollLock) || key.key() == Qt::Key_AltGr;
    return key.type() == QEvent::KeyPress && !isModifier;
}

double now() {
    return RunLoop::main().now();
}

}  // namespace

EarlyKeys::EarlyKeys(Screen screen) : screen_(std::move(screen)) {}
EarlyKeys::~EarlyKeys() = default;

bool EarlyKeys::take(const QKeyEvent& key) {
    if (waiting_.empty()) {
        if (!isPress(key)) return false;
        const bool isHeard = screen_.caret() != nullptr;
        const bool isCalled = now() < called_ + LongestWay;
        const bool goesOn = now() < lost_ + TypingPause && key.key() != Qt::Key_Escape;
        const bool mayWait = !goesOn && !isHeard && isCalled && !isAnswer(key) && screen_.isChanging();
        if (!mayWait) {
            if (goesOn || (!isHeard && isLetter(key))) return lose(), true;
            noteCall(key);
            return false;
        }
        since_ = still_ = now();
        lastIsReturn_ = false;
        left_ = nullptr;
        passSoon(ShortestPause);
    }
    if (isPress(key)) {
        // Nor is a second strike meant for the page that the first brings.
        if (isReturn(key) && lastIsReturn_) return true;
        lastIsReturn_ = isReturn(key);
    }
    waiting_.emplace_back(key.clone());
    return true;
}

void EarlyKeys::clicked() {
    waiting_.clear();
    called_ = now();
    lost_ = Never;
}

void EarlyKeys::noteCall(const QKeyEvent& key) {
    if (isPress(key)) called_ = isReturn(key) || isTab(key) ? now() : Never;
}

void EarlyKeys::lose() {
    lost_ = now();
    KeyAnswers::typed();
}

void EarlyKeys::passSoon(double pause) {
    RunLoop::main().cancel(next_);
    next_ = RunLoop::main().callAfter(pause, this, [this] { passOn(); });
}

void EarlyKeys::passOn() {
    while (!waiting_.empty()) {
        const void* const caret = screen_.caret();
        if (isPress(*waiting_.front()) && (!caret || caret == left_)) {
            const bool isComing = screen_.isChanging() && now() < since_ + LongestWay;
            if (isComing) still_ = now();
            const bool mayGo = caret || isTab(*waiting_.front());  // which gives the caret to a field
            if (isComing || (!mayGo && now() < still_ + CaretPause)) return passSoon(ShortestPause);
            if (!mayGo) {
                waiting_.clear();
                return lose();
            }
        }
        const std::unique_ptr<QKeyEvent> key = std::move(waiting_.front());
        waiting_.pop_front();
        noteCall(*key);
        const bool mayCall = isPress(*key) && !isLetter(*key);
        if (mayCall) since_ = still_ = now();
        if (isReturn(*key)) left_ = caret;
        screen_.pass(*key);
        if (mayCall && !waiting_.empty()) return passSoon(isReturn(*key) ? ReturnPause : ShortestPause);
    }
}
