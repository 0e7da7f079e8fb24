#include "platform/views/EarlyKeys.h"

#include <QKeyEvent>
#include <algorithm>

#include "platform/loop/RunLoop.h"
#include "platform/screens/UIViewController.h"
#include "platform/views/KeyAnswers.h"

namespace {

// Seconds.
constexpr double TypingPause = 1;  // who types on hasn't looked yet
constexpr double Step = 0.02;
constexpr int MostLooks = 50;  // for a caret, a step apart: a client that is busy looks later

/// Or another key that changes what stands in a field.
bool isLetter(const QKeyEvent& key) {
    if (key.key() == Qt::Key_Backspace || key.key() == Qt::Key_Delete) return true;
    if (key.matches(QKeySequence::Paste) || key.matches(QKeySequence::SelectAll)) return true;
    const bool isCommand = key.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
    return !isCommand && !key.text().isEmpty() && key.text().at(0).isPrint();
}

bool isTab(const QKeyEvent& key) {
    return key.key() == Qt::Key_Tab || key.key() == Qt::Key_Backtab;
}

/// Is joined with the next one into a letter, but only while a field has the caret.
bool isHalfLetter(const QKeyEvent& key) {
    return key.key() == Qt::Key_Multi_key ||
           (key.key() >= Qt::Key_Dead_Grave && key.key() <= Qt::Key_Dead_Longsolidusoverlay);
}

/// Whose field has the caret. That of a web page isn't known.
const UIResponder* typedPage() {
    const UIResponder* holder = UIResponder::firstResponder();
    while (holder && !dynamic_cast<const UIViewController*>(holder)) holder = holder->nextResponder();
    return holder;
}

bool isModifier(const QKeyEvent& key) {
    return (key.key() >= Qt::Key_Shift && key.key() <= Qt::Key_ScrollLock) || key.key() == Qt::Key_AltGr;
}

}  // namespace

EarlyKeys::EarlyKeys(std::function<bool()> hasCaret, std::function<void(const QKeyEvent&)> pass)
    : hasCaret_(std::move(hasCaret)), pass_(std::move(pass)) {}
EarlyKeys::~EarlyKeys() = default;

bool EarlyKeys::isReturn(const QKeyEvent& key) {
    return key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
}

bool EarlyKeys::take(const QKeyEvent& key, double struck) {
    if (key.type() == QEvent::KeyRelease)
        return std::ranges::any_of(waiting_, [&](const Press& one) { return one.key->key() == key.key(); });
    if (key.key() == Qt::Key_Escape || isModifier(key)) return false;
    // The window system's clock begins anew after seven weeks.
    if (struck < std::max(lost_, heardLetter_) - TypingPause) lost_ = lostLetter_ = heardLetter_ = Never;
    // All that follows a lost key without a pause is lost. Who strikes other keys alone waits for an answer.
    const bool goesOn = struck < (isLetter(key) ? lost_ : lostLetter_) + TypingPause;
    const QKeyEvent* const before = waiting_.empty() ? nullptr : waiting_.back().key.get();
    const bool isForAnotherField = before && (isReturn(*before) || isTab(*before));
    const bool isUnheard = waiting_.empty() && !hasCaret_();
    const bool isHalf = isHalfLetter(key) && !isForAnotherField && (before || isUnheard);
    if (isHalf) loseAll();
    if (goesOn || isForAnotherField || isHalf || (isUnheard && isReturn(key))) {
        if (isLetter(key)) KeyAnswers::typed();  // it may have been put off since the window told
        return lose(key, struck), true;
    }
    if (isUnheard && isTab(key)) enter(struck);
    if (waiting_.empty()) {
        if (!isUnheard && isLetter(key)) hear(struck);
        if (!isUnheard || !isLetter(key)) return false;
        looks_ = MostLooks;
        hadCaret_ = false;
        passSoon();
    }
    waiting_.push_back({std::unique_ptr<QKeyEvent>(key.clone()), struck});
    return true;
}

void EarlyKeys::clicked() {
    waiting_.clear();
    lost_ = lostLetter_ = heardLetter_ = Never;
}

/// The tab key gives the caret to a field, unless none has come yet: then the next letters aren't for the
/// first.
void EarlyKeys::enter(double struck) {
    lost_ = Never;
    RunLoop::main().callAfter(Step, this, [this, struck] {
        if (hasCaret_()) return;
        lost_ = struck;
        loseAll();
    });
}

void EarlyKeys::hear(double struck) {
    heardLetter_ = struck;
    heardBy_ = typedPage();
}

void EarlyKeys::loseAll() {
    for (const Press& one : std::exchange(waiting_, {})) lose(*one.key, one.struck);
}

void EarlyKeys::lose(const QKeyEvent& key, double struck) {
    // Those that have waited were struck before others that are lost.
    lost_ = std::max(lost_, struck);
    if (isLetter(key)) lostLetter_ = std::max(lostLetter_, struck);
}

void EarlyKeys::passSoon() {
    RunLoop::main().callAfter(Step, this, [this] {
        if (waiting_.empty()) return;
        // A new editor isn't ready at once.
        const bool isHeard = std::exchange(hadCaret_, hasCaret_()) && hadCaret_;
        if (!isHeard && --looks_ > 0) return passSoon();
        // Another page may have come in the middle of a word. In the same one a script has moved the caret.
        const bool goesOn = waiting_.front().struck < heardLetter_ + TypingPause;
        const bool isElsewhere = !heardBy_ || heardBy_ != typedPage();
        if (!isHeard || (goesOn && isElsewhere)) return loseAll();
        hear(waiting_.back().struck);
        for (const Press& one : std::exchange(waiting_, {})) pass_(*one.key);
    });
}
