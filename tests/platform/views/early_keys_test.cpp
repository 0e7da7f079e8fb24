#include "platform/views/EarlyKeys.h"

#include <gtest/gtest.h>

#include <QKeyEvent>

namespace {

struct Typist {
    Typist() { RunLoop::main().useManualClock(); }
    double sinceCall() const { return (RunLoop::main().now() - called) * 1000; }
    void call() {
        called = RunLoop::main().now();
        ++page;
    }
    /// Each page has one; that of the page before may keep the caret until this one takes it.
    const char* field() const {
        const bool hasCome = sinceCall() >= caretAfter;
        return hasCome || (keepsCaret && page > 1) ? fields + page - !hasCome : nullptr;
    }

    /// "R" and "T" are the return and the tab key, "N" a return key that calls the next page, "c" a click
    /// into a field, "." a second without any. Tells the page with each.
    std::string type(const std::string& keys, int pause) {
        const auto wait = [](int milliseconds) { RunLoop::main().step(milliseconds / 1000.0); };
        wait(5000);
        page = 0;
        early.clicked();
        call();
        for (const char one : keys) {
            wait(one == '.' ? 1000 : pause);
            if (one == 'c') {
                early.clicked();
                called = -1e9;
            }
            if (one == 'c' || one == '.') continue;
            const int code = one == 'R' || one == 'N' ? int(Qt::Key_Return)
                             : one == 'T'             ? int(Qt::Key_Tab)
                                                      : one;
            QKeyEvent key(QEvent::KeyPress, code, {}, code == one ? QString(QChar(one)) : QString(), false,
                          ushort(one));
            if (!early.take(key, RunLoop::main().now())) hear(key);
        }
        wait(3000);
        return std::exchange(heard, "");
    }
    void hear(const QKeyEvent& key) {
        const char typed = char(key.count());
        if (typed == 'T' && !field()) called = -1e9;  // gives it to a field
        heard += typed;
        heard += field() ? std::to_string(field() - fields) : "-";
        heard += ' ';
        if (typed == 'N') call();
    }

    char fields[9] = {};
    int page = 0;
    double called = -1e9, caretAfter = 0, movesFor = 0;  // milliseconds after the call
    bool keepsCaret = false;
    std::string heard;
    EarlyKeys early{{.caret = [this] { return field(); },
                     .isPutOff = [] { return false; },
                     .isChanging = [this] { return sinceCall() < movesFor; },
                     .pass = [this](const QKeyEvent& key) { hear(key); }}};
};

}  // namespace

TEST(EarlyKeys, GoWhollyToTheFieldThatGetsTheCaretOrToNone) {
    constexpr double Never = 1e9;
    const struct {
        const char* what;
        double movesFor, caretAfter;
        const char* typed;
        int pause;
        const char* heard;
    } cases[] = {
        {"a page with a field", 400, 400, "25R", 60, "21 51 R1 "},
        {"slowly", 400, 400, "25R", 300, "21 51 R1 "},
        {"it goes on moving", Never, 400, "25R", 60, "21 51 R1 "},
        {"the key is struck twice", 400, 400, "25RR", 30, "21 51 R1 "},
        {"one page after the other", 400, 400, "2N5N7R", 100, "21 N1 52 N2 73 R3 "},
        {"without a field", 400, Never, "25R", 60, ""},
        {"where the tab key gives the caret", 400, Never, "T2T7R", 60, "T1 21 T1 71 R1 "},
        {"a script gives the caret later", 400, 700, "250R", 100, ""},
        {"and on a page that stands", 0, 300, "1250R", 130, ""},
        {"again, when the user has looked", 400, 700, "250R..7R", 100, "71 R1 "},
        {"keys that answer a box after a stray letter", 0, Never, "1RR", 600, "R- "},
        {"another key among the lost ones", 0, 900, "1T2R", 600, ""},
        {"a click into another field", 400, 700, "25c7R", 100, "71 R1 "},
    };
    Typist typist;
    for (const bool keepsCaret : {false, true})
        for (const auto& one : cases) {
            typist.movesFor = one.movesFor, typist.caretAfter = one.caretAfter;
            typist.keepsCaret = keepsCaret;
            EXPECT_EQ(typist.type(one.typed, one.pause), one.heard) << one.what << " " << keepsCaret;
        }
}
