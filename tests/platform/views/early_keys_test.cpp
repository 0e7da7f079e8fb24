#include "platform/views/EarlyKeys.h"

#include <gtest/gtest.h>

#include <QKeyEvent>
#include <cstring>

#include "platform/loop/RunLoop.h"
#include "platform/screens/UIViewController.h"

namespace {

struct Page : UIViewController {
    bool canBecomeFirstResponder() const override { return true; }
};

struct Typist {
    Typist() { RunLoop::main().useManualClock(); }
    /// Each page has one.
    bool hasCaret() const { return isEntered || RunLoop::main().now() > called + caretAfter; }
    void call() {
        page = std::make_shared<Page>();
        page->becomeFirstResponder();
        moveCaret();
        heard += ">";
    }
    void moveCaret() {
        called = RunLoop::main().now();
        isEntered = false;
    }

    /// "N" is a return key that calls the next page, "R" another one, "T" the tab key, "^" an accent for the
    /// next letter, "V" pastes, "B" deletes, "c" is a click, "." a second without any. "#" begins the window
    /// system's clock anew. ">" is a page that comes by itself, "-" a script that moves the caret to another
    /// field. Tells what the fields of each page hear.
    std::string type(const std::string& keys, double pause) {
        RunLoop::main().step(5);
        early.clicked();
        clockBegan = 0;
        call();
        for (const char one : keys) {
            RunLoop::main().step(one == '.' ? 1 : pause);
            if (one == 'c') early.clicked();
            if (one == '>') call();
            if (one == '-') moveCaret();
            if (one == '#') clockBegan = RunLoop::main().now();
            if (std::strchr("c.>-#", one)) continue;
            const int code = one == 'R' || one == 'N' ? int(Qt::Key_Return)
                             : one == 'T'             ? int(Qt::Key_Tab)
                             : one == '^'             ? int(Qt::Key_Dead_Circumflex)
                             : one == 'B'             ? int(Qt::Key_Backspace)
                                                      : one;
            const auto modifiers = one == 'V' ? Qt::ControlModifier : Qt::NoModifier;
            QKeyEvent key(QEvent::KeyPress, code, modifiers, code == one ? QString(QChar(one)) : QString(),
                          false, ushort(one));
            if (!early.take(key, RunLoop::main().now() - clockBegan)) hear(key);
        }
        RunLoop::main().step(3);
        return std::exchange(heard, "");
    }
    void hear(const QKeyEvent& key) {
        if (std::strchr("RNT", key.count())) early.endWord();
        if (key.count() == 'T' && !hasCaret()) {  // gives it to a field, once the page has come
            isEntered = RunLoop::main().now() > called + 0.4;
            return;
        }
        heard += char(key.count());
        if (key.count() == 'N') call();
    }

    std::shared_ptr<Page> page;
    double called = -1e9, caretAfter = 0, clockBegan = 0;
    bool isEntered = false;
    std::string heard;
    EarlyKeys early{[this] { return hasCaret(); }, [this](const QKeyEvent& key) { hear(key); }};
};

}  // namespace

TEST(EarlyKeys, GoWhollyToTheFieldThatGetsTheCaretOrToNone) {
    constexpr double Never = 1e9;
    const struct {
        const char* what;
        double caretAfter;
        const char* typed;
        double pause;
        const char* heard;
    } cases[] = {
        {"a page with a field", 0.4, "25R", 0.06, ">25R"},
        {"slowly", 0.4, "25R", 0.3, ">25R"},
        {"the next page", 0.4, "2N57R", 0.2, ">2N>57R"},
        {"too fast for the next page", 0.4, "2N57R", 0.06, ">2N>"},
        {"a field of the next page that may stay empty", 0.4, "..2NR57R", 0.1, ">2N>"},
        {"without a field", Never, "25R", 0.06, ">"},
        {"late", 1.2, "250R", 0.1, ">"},
        {"while the caret comes after all", 1.2, "1234567R", 0.2, ">"},
        {"after another word that waited too long", 1.5, "5Rmissingpart", 0.2, ">"},
        {"a name and a password", 0.4, "annTwordR", 0.02, ">annT"},
        {"again, when the user has looked", 1.2, "250R..7R", 0.1, ">7R"},
        {"a click into another field", 1.2, "2505555555c7R", 0.13, ">7R"},
        {"the second field of the next page", 0.4, "..7NT88R", 0.1, ">7N>"},
        {"slowly", 0.4, "..7NT88R", 0.38, ">7N>"},
        {"where the tab key gives the caret", Never, "..T25R", 0.01, ">25R"},
        {"after a return key that nobody hears", Never, "..RT25T7", 0.3, ">25T7"},
        {"a second field after a lost word", Never, "..7T88R", 0.3, ">"},
        {"the end of a word that another page has heard", 0.4, "..ros>emaryR", 0.1, ">ros>"},
        {"behind a word that was typed ahead", 0.4, "ann..o>tR", 0.1, ">anno>"},
        {"a code in three fields", 0.4, "..11-22-33R", 0.1, ">112233R"},
        {"a new word after a look", 0.4, "..7>..25R", 0.1, ">7>25R"},
        {"an accent that nobody joins with its letter", 0.4, "beno^itR", 0.06, ">"},
        {"for the next field", 0.4, "25R^a", 0.06, ">25R"},
        {"at the beginning", 0.4, "^atreR..^a7R", 0.06, ">^a7R"},
        {"pasted too early", 1.2, "V25R", 0.1, ">"},
        {"in place of the old value", 1.2, "BB7R", 0.1, ">"},
        {"after a lost word, as the clock begins anew", 1.2, "250R..#7R", 0.1, ">7R"},
        {"after a word that was heard", 0.4, "..25#..>7R", 0.1, ">25>7R"},
    };
    Typist typist;
    for (const auto& one : cases) {
        typist.caretAfter = one.caretAfter;
        EXPECT_EQ(typist.type(one.typed, one.pause), one.heard) << one.what;
    }
}
