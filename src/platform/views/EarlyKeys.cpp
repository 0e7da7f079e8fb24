#include "platform/views/EarlyKeys.h"

#include <QKeyEvent>
#include <algorithm>

#include "platform/views/KeyAnswers.h"

namespace {

// Seconds.
constexpr double LongestWay = 1;     // of a page, from the key that calls it, too
constexpr double TypingPause = 1;    // who types on hasn't looked yet
constexpr double CaretPause = 0.15;  // a page gives it once it has come
constexpr double ReturnPause = 0.1;  // until a page begins to come, at least
constexpr double ShortestPause = 0.02;

bool isTab(const QKeyEvent& key) {
    return key.key() == Qt::Key_Tab || key.key() == Qt::Key_Backtab;
}

bool isLetter(const QKeyEvent& key) {
    const bool isCommand = key.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
    return !isCommand && !key.text().isEmpty() && key.text().at(0).isPrint();
}

/// To a box or a list, unless a field has the caret.
bool isAnswer(const QKeyEvent& key) {
    return EarlyKeys::isReturn(key) || key.key() == Qt::Key_Escape || key.key() == Qt::Key_Up ||
           key.key() == Qt::Key_Down;
}

bool isModifier(const QKeyEvent& key) {
    return (key.key() >= Qt::Key_Shift && key.key() <= Qt::Key_ScrollLock) || key.key() == Qt::Key_AltGr;
}

double now() {
    return RunLoop::main().now();
}

}  // namespace

EarlyKeys::EarlyKeys(Screen screen) : screen_(std::move(screen)) {}
EarlyKeys::~EarlyKeys() = default;

bool EarlyKeys::isReturn(const QKeyEvent& key) {
    return key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
}

bool EarlyKeys::take(const QKeyEvent& key, double struck) {
    if (key.type() == QEvent::KeyRelease)
        return std::ranges::any_of(waiting_, [&](const Press& one) { return one.key->key() == key.key(); });
    if (isModifier(key)) return false;
    if (waiting_.empty()) {
        const bool isHeard = screen_.isPutOff() || screen_.caret();
        const bool isCalled = now() < called_ + LongestWay;
        // Who strikes other keys alone waits for an answer.
        const double last = isLetter(key) ? lost_ : lostLetter_;
        const bool goesOn = struck < last + TypingPause && key.key() != Qt::Key_Escape;
        const bool mayWait = !isHeard && isCalled && !isAnswer(key);
        const bool isLost = goesOn || (!isHeard && !mayWait && isLetter(key));
        if (isLost) return lose(key, struck), true;
        noteCall(key);
        if (!mayWait) return false;
        since_ = still_ = now();
        left_ = nullptr;
        passSoon(ShortestPause);
    } else if (isReturn(key) && isReturn(*waiting_.back().key)) {
        return true;  // nor is a second strike meant for the page that the first brings
    }
    waiting_.push_back({std::unique_ptr<QKeyEvent>(key.clone()), struck});
    return true;
}

void EarlyKeys::clicked() {
    waiting_.clear();
    called_ = now();
    lost_ = lostLetter_ = Never;
}

void EarlyKeys::noteCall(const QKeyEvent& key) {
    called_ = isReturn(key) || isTab(key) ? now() : Never;
}

void EarlyKeys::lose(const QKeyEvent& key, double struck) {
    lost_ = struck;
    if (!isLetter(key)) return;
    lostLetter_ = struck;
    KeyAnswers::typed();
}

void EarlyKeys::passSoon(double pause) {
    RunLoop::main().cancel(next_);
    next_ = RunLoop::main().callAfter(pause, this, [this] { passOn(); });
}

void EarlyKeys::passOn() {
    while (!waiting_.empty()) {
        if (screen_.isPutOff()) return passSoon(ShortestPause);
        const void* const caret = screen_.caret();
        if (!caret || caret == left_) {
            const bool isComing = screen_.isChanging() && now() < since_ + LongestWay;
            if (isComing) still_ = now();
            const bool mayGo = caret || isTab(*waiting_.front().key);  // which gives the caret to a field
            if (isComing || (!mayGo && now() < still_ + CaretPause)) return passSoon(ShortestPause);
            if (!mayGo) {
                for (const Press& one : waiting_) lose(*one.key, one.time);
                return waiting_.clear();
            }
        }
        const Press press = std::move(waiting_.front());
        waiting_.pop_front();
        noteCall(*press.key);
        screen_.pass(*press.key);
        if (isLetter(*press.key) || waiting_.empty()) continue;
        since_ = still_ = now();
        if (!isReturn(*press.key)) return passSoon(ShortestPause);
        // The next page has as long to begin to come as the user has left it.
        left_ = caret;
        return passSoon(std::clamp(waiting_.front().time - press.time, ReturnPause, LongestWay));
    }
}
