#include <QCoreApplication>
#include <QLineEdit>
#include <QMenu>
#include <QMouseEvent>
#include <QPointer>
#include <QScrollBar>
#include <QTextEdit>
#include <algorithm>

#include "platform/controls/EditorHost.h"
#include "platform/controls/UITextField.h"
#include "platform/controls/UITextView.h"
#include "platform/loop/NSNotificationCenter.h"
#include "platform/scroll/UIScrollView.h"
#include "platform/services/UIPasteboard.h"
#include "platform/views/HostedWidget.h"
#include "support/TestScreen.h"

namespace {

struct Editor : Weakable, UITextFieldDelegate {
    std::string name, *heard;
    std::function<bool(UITextField&, NSRange, const std::string&)> change;
    std::function<void()> onEnd;
    bool textFieldShouldBeginEditing(UITextField&) override { return say("may begin"), true; }
    void textFieldDidBeginEditing(UITextField&) override { say("began"); }
    bool textFieldShouldChangeCharactersInRange(UITextField& field, NSRange range,
                                                const std::string& text) override {
        return !change || change(field, range, text);
    }
    void textFieldDidEndEditing(UITextField& field) override {
        say("ended " + field.text());
        if (onEnd) onEnd();
    }
    void say(const std::string& word) { *heard += name + " " + word + ", "; }
};

class Editing : public TestScreen {
  protected:
    Editing() {
        field = add<UITextField>({10, 100, 200, 30});
        field->setDelegate(&editor);
        editor.name = "one", editor.heard = &heard;
    }
    static void type(const std::string& text) { Display::main().typeText(text); }
    static void key(const std::string& name) { EXPECT_TRUE(Display::main().pressKey(name)); }
    std::string heard;
    Editor editor;
    std::shared_ptr<UITextField> field;
};

}  // namespace

TEST_F(Editing, OneFieldAtATimeHoldsTheKeyboard) {
    Editor other;
    other.name = "two", other.heard = &heard;
    const auto second = add<UITextField>({10, 200, 200, 30});
    second->setDelegate(&other);
    NSNotificationCenter::defaultCenter().addObserver(&other, UIKeyboardWillShowNotification,
                                                      [&](const NSNotification&) { heard += "keyboard, "; });
    tap({20, 110});
    type("ab");
    tap({20, 210});
    type("李");
    key("Return");
    EXPECT_EQ(heard,
              "one may begin, keyboard, one began, two may begin, one ended ab, keyboard, two began, two "
              "ended 李, ");
    EXPECT_FALSE(Display::main().typeText("lost")) << "nobody has the keyboard";
    tap({20, 110});
    field->setEnabled(false);
    EXPECT_FALSE(Display::main().typeText("lost")) << "it is greyed out";
    field->setEnabled(true);
    heard.clear();
    tap({20, 110});
    field->removeFromSuperview();
    EXPECT_EQ(heard, "one may begin, keyboard, one began, one ended ab, ");
}

TEST_F(Editing, ALineOutlivesTheKeyThatEndsItThoughTheUserIsAskedMeanwhile) {
    QWidget stage;
    HostedWidget::setStage(&stage, 1);
    tap({20, 110});
    const QPointer<QLineEdit> line = stage.findChild<QLineEdit*>();
    bool isThere = false;
    editor.onEnd = [&] {
        RunLoop::main().runUntilIdle();  // as a question does
        isThere = !line.isNull();
    };
    key("Return");
    EXPECT_TRUE(isThere);
    step(1);
    EXPECT_TRUE(line.isNull());
    HostedWidget::setStage(nullptr, 1);
}

TEST_F(Editing, ALineOutlivesAPasteThatEndsIt) {
    QWidget stage;
    HostedWidget::setStage(&stage, 1);
    tap({20, 110});
    const QPointer<QLineEdit> line = stage.findChild<QLineEdit*>();
    UIPasteboard::generalPasteboard().setString("0123");
    editor.change = [&](UITextField& edited, NSRange, const std::string&) {
        edited.resignFirstResponder();
        RunLoop::main().runUntilIdle();
        return true;
    };
    line->paste();  // as its menu does
    step(1);
    EXPECT_TRUE(line.isNull());
    HostedWidget::setStage(nullptr, 1);
}

TEST_F(Editing, TheDelegateAcceptsRefusesOrReplacesEachChange) {
    std::string changes;
    editor.change = [&](UITextField& edited, NSRange range, const std::string& text) {
        changes += std::to_string(range.location) + "+" + std::to_string(range.length) + "=" + text + " ";
        if (text == "!") return edited.setText("set"), false;
        return text != "x";
    };
    tap({20, 110});
    type("aaa");
    type("x");
    EXPECT_EQ(field->text(), "aaa");
    key("Left");
    type("a");  // among equal letters the caret tells where
    key("Home");
    key("Delete");
    EXPECT_EQ(changes, "0+0=a 1+0=a 2+0=a 3+0=x 2+0=a 0+1= ");
    key("SelectAll");
    type("b");
    EXPECT_EQ(field->text(), "b");
    key("Undo");
    EXPECT_EQ(field->text(), "aaa") << "a refused change leaves the history alone";
    type("!");
    EXPECT_EQ(field->text(), "set");
    type("1");
    EXPECT_EQ(field->text(), "set1");
}

TEST_F(Editing, ARefusedChangeIsNotSeenThoughItUndidAnother) {
    QWidget stage;
    HostedWidget::setStage(&stage, 1);
    editor.change = [](UITextField&, NSRange, const std::string& text) {
        return text != "none" && text != "x";
    };
    field->setText("none");
    tap({20, 110});
    key("SelectAll");
    type("5");
    key("Undo");
    type("x");
    EXPECT_EQ(field->text(), "5");
    EXPECT_EQ(stage.findChild<QLineEdit*>()->text(), "5");
    HostedWidget::setStage(nullptr, 1);
}

TEST_F(Editing, TheNumberPadsDecimalKeyTypesAPointWhereNoCommaMayStand) {
    QWidget stage;
    HostedWidget::setStage(&stage, 1);
    tap({20, 110});
    const auto pressDecimalKey = [&stage] {
        QKeyEvent press(QEvent::KeyPress, Qt::Key_Comma, Qt::KeypadModifier, ",");
        QCoreApplication::sendEvent(stage.findChild<QLineEdit*>(), &press);
    };
    pressDecimalKey();
    editor.change = [](UITextField&, NSRange, const std::string& text) { return text != ","; };
    pressDecimalKey();
    type(",");
    EXPECT_EQ(field->text(), ",.");
    HostedWidget::setStage(nullptr, 1);
}

TEST_F(Editing, AKeyboardForNumbersTypesNoWideForms) {
    editor.change = [](UITextField&, NSRange, const std::string& text) { return text != "x"; };
    tap({20, 110});
    type("１。ｘ");
    EXPECT_EQ(field->text(), "１。ｘ");
    key("SelectAll");
    field->setKeyboardType(UIKeyboardType::NumberPad);
    for (const char* letter : {"１", "ｘ", "。", "２"}) type(letter);
    EXPECT_EQ(field->text(), "1.2");
}

TEST_F(Editing, AnAreaTakesLinesAndReportsThem) {
    struct Reader : Weakable, UITextViewDelegate {
        void textViewDidChange(UITextView& area) override { last = area.text(); }
        std::string last;
    } reader;
    const auto area = add<UITextView>({10, 200, 200, 100});
    area->setDelegate(&reader);
    tap({50, 220});
    ASSERT_TRUE(area->isEditing());
    type("one");
    key("Return");
    type("二\u00a0%");  // a blank where no line ends
    EXPECT_EQ(reader.last, "one\n二\u00a0%");
    window->endEditing(true);
    EXPECT_FALSE(area->isEditing());
    EXPECT_EQ(area->text(), "one\n二\u00a0%");
    area->setEditable(false);
    tap({50, 220});
    EXPECT_FALSE(area->isEditing());
}

TEST_F(Editing, WhatAnInputMethodStillShowsIsTypedOnceWhenTheUserGoesOn) {
    const auto area = add<UITextView>({10, 200, 200, 100});
    const auto page = add<UIScrollView>({0, 0, 320, 400});
    page->setContentSize({320, 2000});
    page->addSubview(field);
    page->addSubview(area);
    for (const CGPoint place : {CGPoint(20, 110), CGPoint(50, 220)}) {
        page->setContentOffset({0, 0});
        tap(place);
        type("你好");
        EditorHost::composeText("世");
        page->setContentOffset({0, 900});
        EditorHost::acceptComposed();  // a click on a button that leaves the field the keyboard
        EXPECT_EQ(field->isFirstResponder() ? field->text() : area->text(), "你好世");
        EXPECT_EQ(page->contentOffset().y, 900) << "the page stays where the click was aimed at";
        EditorHost::composeText("界");
        window->endEditing(true);
    }
    EXPECT_EQ(field->text(), "你好世界");
    EXPECT_EQ(area->text(), "你好世界");
}

TEST_F(Editing, AWordThatAnInputMethodTypesOnceMoreAfterAClickIsThereOnce) {
    QWidget stage;
    HostedWidget::setStage(&stage, 1);
    const auto area = add<UITextView>({10, 200, 200, 100});
    const auto editor = [&stage]() -> QWidget* {
        if (auto* const line = stage.findChild<QLineEdit*>()) return line;
        return stage.findChild<QTextEdit*>();
    };
    const auto typeWord = [&editor](const char* word) {
        QInputMethodEvent shown, typed;
        typed.setCommitString(word);
        QCoreApplication::sendEvent(editor(), &shown);
        QCoreApplication::sendEvent(editor(), &typed);
    };
    tap({20, 110});
    EditorHost::composeText("동");
    EditorHost::acceptComposed();
    typeWord("동");
    EXPECT_EQ(field->text(), "동");
    EditorHost::composeText("동");
    typeWord("동");
    EXPECT_EQ(field->text(), "동동") << "the user has typed it again";

    EditorHost::composeText("길");
    QMouseEvent press(QEvent::MouseButtonPress, {1, 5}, {1, 5}, Qt::LeftButton, Qt::LeftButton,
                      Qt::NoModifier);
    QCoreApplication::sendEvent(editor(), &press);
    typeWord("길");
    EXPECT_EQ(field->text(), "동동길");

    EditorHost::composeText("홍");
    tap({50, 220});
    typeWord("홍");
    EXPECT_EQ(field->text() + "|" + area->text(), "홍동동길|");
    EditorHost::composeText("김");
    QCoreApplication::sendEvent(stage.findChild<QTextEdit*>()->viewport(), &press);
    step(1);
    typeWord("김");
    EXPECT_EQ(area->text(), "김김") << "the user has taken it from a list, say";
    HostedWidget::setStage(nullptr, 1);
}

TEST_F(Editing, TheButtonThatEmptiesAFieldIsSeenBeforeAClickThatEndsTheFirstWordPressesIt) {
    field->setClearButtonMode(UITextFieldViewMode::WhileEditing);
    tap({20, 110});
    const CGPoint button(field->bounds().right() - 12, 15);
    EXPECT_FALSE(field->isOnClearButton(button));
    EditorHost::composeText("你");
    EXPECT_TRUE(field->isOnClearButton(button));
}

TEST_F(Editing, ALongLineStaysWhole) {
    field->setText(std::string(40'000, 'a'));
    tap({20, 110});
    type("b");
    EXPECT_EQ(field->text().size(), 40'001u);
    UIPasteboard::generalPasteboard().setString(std::string(40'000, 'a'));
    key("Paste");
    EXPECT_EQ(field->text().size(), 72'767u) << "a whole book would hold the client for minutes";
}

TEST_F(Editing, AFingerInAnAreaThatIsEditedPutsTheCaretThere) {
    const auto area = add<UITextView>({10, 200, 200, 100});
    tap({50, 215});
    type("abc");
    step(1);
    tap({19, 215});
    type("x");
    EXPECT_EQ(area->text(), "xabc");
}

TEST_F(Editing, ALongTouchOpensTheMenuByWhichAFingerCanPaste) {
    const auto area = add<UITextView>({10, 200, 200, 100});
    QWidget stage;
    HostedWidget::setStage(&stage, 1);
    UIPasteboard::generalPasteboard().setString("RX 17");
    for (const CGPoint at : {CGPoint(50, 110), CGPoint(50, 215)}) {
        tap(at);
        down(at);
        step(0.6);
        up(at);
        auto* const menu = stage.findChild<QMenu*>();
        ASSERT_TRUE(menu) << at.y;
        for (QAction* const action : menu->actions())
            if (action->text().contains("Paste")) action->trigger();
        menu->close();
    }
    EXPECT_EQ(field->text() + "|" + area->text(), "RX 17|RX 17");
    HostedWidget::setStage(nullptr, 1);
}

TEST_F(Editing, AFingerScrollsAnAreaThatIsEdited) {
    const auto page = add<UIScrollView>({0, 0, 320, 400});
    page->setContentSize({320, 2000});
    const auto area = std::make_shared<UITextView>(CGRect(10, 200, 200, 100));
    page->addSubview(area);
    std::string text;
    for (int i = 0; i != 40; ++i) text += std::string(1, char(i < 26 ? 'a' + i : 'A' + i - 26)) + "bcd\n";
    area->setText(text);
    const auto typedInto = [&area] {
        const size_t place = area->text().find('!');
        return place == std::string::npos ? -1 : int(std::ranges::count(area->text().substr(0, place), '\n'));
    };
    for (const double scale : {1.0, 1.25}) {
        QWidget stage;
        if (scale != 1) stage.show(), HostedWidget::setStage(&stage, scale);
        area->setText(text);
        tap({50, 215});
        type("!");
        EXPECT_EQ(typedInto(), 0) << "where it was tapped";
        key("Backspace");
        drag({50, 290}, {50, 210}, 0.5);
        step(3);
        EXPECT_EQ(page->contentOffset(), CGPoint());
        const CGFloat seen = area->contentOffset().y;
        tap({50, 290});
        EXPECT_EQ(area->contentOffset().y, seen);
        type("!");
        const int line = typedInto();
        EXPECT_GT(line, 8);
        key("Backspace");
        for (int i = 0; i != 3; ++i) drag({50, 290}, {50, 210}, 0.5), step(3);
        tap({50, 290});
        type("!");
        EXPECT_EQ(typedInto(), 40) << "the last line is within reach";
        key("Backspace");
        key("Up");
        for (int i = 0; i != 40; ++i) key("Up");
        EXPECT_EQ(area->contentOffset().y, 0) << "the area follows the caret";
        key("End");
        for (int i = 0; i != 40; ++i) key("Down");
        for (int i = 0; i != 3; ++i) drag({50, 210}, {50, 290}, 0.5), step(3);
        type("!");
        EXPECT_EQ(typedInto(), 40);
        EXPECT_EQ(page->contentOffset(), CGPoint()) << "the area goes back to its caret, not the page";
        area->setText("short");
        drag({50, 290}, {50, 210}, 0.5);
        step(3);
        EXPECT_GT(page->contentOffset().y, 0) << "what has nothing to scroll leaves the finger to the page";
        page->setContentOffset({});
        window->endEditing(true);
        step(1);
        HostedWidget::setStage(nullptr, 1);
    }
}

TEST_F(Editing, AFingerReachesTheLettersThatAFieldIsTooShortFor) {
    field->setClearButtonMode(UITextFieldViewMode::WhileEditing);
    field->setText(std::string(100, 'a'));
    tap({20, 110});
    drag({50, 115}, {52, 160}, 0.2);
    type("1");
    EXPECT_LT(field->text().find('1'), 3u) << "a page that is scrolled leaves the caret";
    for (int i = 0; i != 20; ++i) drag({50, 115}, {260, 115}, 0.2);
    type("2");
    EXPECT_EQ(field->text().size(), 102u);
    EXPECT_EQ(field->text().back(), '2');
    drag({150, 115}, {198, 115}, 0.2);
    EXPECT_EQ(field->text().size(), 102u) << "a finger that ends on the button hasn't pressed it";
    tap({198, 115});
    EXPECT_EQ(field->text(), "");
}

TEST_F(Editing, OnlyATapOnItsButtonEmptiesAFieldAndThatCanBeUndone) {
    field->setClearButtonMode(UITextFieldViewMode::WhileEditing);
    for (const char* letter : {"a", "א"}) {
        std::string text;
        for (int i = 0; i != 100; ++i) text += letter;
        for (const CGFloat width : {20, 50, 70, 200}) {
            field->setFrame({10, 100, width, 30});
            field->setText(text);
            tap({20, 110});
            const CGFloat end = field->textRectForBounds(field->bounds()).right();
            EXPECT_GE(end, std::min<CGFloat>(width, 35)) << "there is room for text";
            for (CGFloat x = 0; x <= std::min(end + 3, width - 1); ++x) tap({10 + x, 115});
            EXPECT_EQ(field->text(), text) << width;
            if (end == width) continue;  // too narrow for the button
            tap({10 + width - 12, 115});
            EXPECT_EQ(field->text(), "") << width;
            key("Undo");
            EXPECT_EQ(field->text(), text) << width;
        }
    }
}

TEST_F(Editing, WhatIsCopiedFromAnAreaIsPlainText) {
    const auto area = add<UITextView>({10, 200, 200, 100});
    area->setText("one\n2\u00a0%");
    tap({50, 215});
    key("SelectAll");
    key("Copy");
    QTextEdit office;  // takes over what it can
    office.paste();
    EXPECT_EQ(office.textCursor().blockFormat().lineHeight(), 0);
    EXPECT_EQ(UIPasteboard::generalPasteboard().string(), "one\n2\u00a0%");
}

TEST_F(Editing, ALineThatIsHalfInSightStaysUnderTheMouse) {
    const auto page = add<UIScrollView>({0, 0, 320, 400});
    page->setContentSize({320, 2000});
    const auto area = std::make_shared<UITextView>(CGRect(10, 200, 200, 600));
    page->addSubview(area);
    std::string text;
    for (int i = 0; i != 40; ++i) text += "line\n";
    area->setText(text);
    QWidget stage;
    stage.show();
    HostedWidget::setStage(&stage, 1);
    tap({50, 215});
    const CGFloat line = area->font().lineHeight();
    const int seen = 400 - 200 - 8;  // of the text
    const auto mouse = [&](QEvent::Type kind, double y) {
        QWidget* const viewport = stage.findChild<QTextEdit*>()->viewport();
        QMouseEvent event(kind, {3, y}, {3, y}, Qt::LeftButton, Qt::LeftButton, Qt::NoModifier);
        QCoreApplication::sendEvent(viewport, &event);
    };
    const int half = int(seen / line) + 1;  // the line at the edge
    page->setContentOffset({0, half * line + line / 2 - seen});
    const CGPoint before = page->contentOffset();
    mouse(QEvent::MouseButtonPress, half * line + line / 4);
    mouse(QEvent::MouseMove, half * line + line / 4 + 1);
    EXPECT_EQ(page->contentOffset(), before);
    mouse(QEvent::MouseMove, (half + 3) * line);
    EXPECT_GT(page->contentOffset().y, before.y) << "beyond the edge the mouse takes the page along";
    mouse(QEvent::MouseButtonRelease, (half + 3) * line);
    page->setContentOffset(before);
    mouse(QEvent::MouseButtonPress, half * line + line / 4);
    mouse(QEvent::MouseButtonRelease, half * line + line / 4);
    type("x");
    EXPECT_GT(page->contentOffset().y, before.y) << "what is typed is seen whole";
    window->endEditing(true);
    step(1);
    HostedWidget::setStage(nullptr, 1);
}

TEST_F(Editing, ALineIsPastedWithoutItsEnd) {
    const struct {
        const char *pasted, *there, *after;
    } cases[] = {
        {"1250\n", "", "1250"}, {"1250\r\n", "7", "71250"}, {"a\r\nb\n\n", "", "a b"}, {"\n", "7", "7"}};
    for (const auto& each : cases) {
        field->setText(each.there);
        tap({150, 110});
        UIPasteboard::generalPasteboard().setString(each.pasted);
        key("Paste");
        EXPECT_EQ(field->text(), each.after);
        window->endEditing(true);
    }
    field->setText("two");
    tap({150, 110});
    key("Home");
    UIPasteboard::generalPasteboard().setString("one\n");
    key("Paste");
    type("+");
    EXPECT_EQ(field->text(), "one +two") << "a line before others is still divided from them";
}

TEST_F(Editing, APasteCanBeUndoneThoughItWasCorrected) {
    field->setText("Precious");
    tap({150, 110});
    UIPasteboard::generalPasteboard().setString("one\ntwo");
    key("SelectAll");
    key("Paste");
    EXPECT_EQ(field->text(), "one two");
    key("Undo");
    EXPECT_EQ(field->text(), "Precious");
    key("End");
    type("!");
    editor.change = [](UITextField& edited, NSRange range, const std::string& text) {  // as "maxlength" does
        const std::string before = edited.text().substr(0, range.location);
        edited.setText(before + text.substr(0, 12 - range.location));
        return false;
    };
    key("Paste");
    EXPECT_EQ(field->text(), "Precious!one");
    key("Undo");
    type("?");
    EXPECT_EQ(field->text(), "Precious!?") << "only what was pasted has gone, and nothing is selected";
}

TEST_F(Editing, APastedTextHasNoZeroAtWhichItWouldBeCutLater) {
    UIPasteboard::generalPasteboard().setString(std::string("one\0 two\0", 9));
    const auto area = add<UITextView>({10, 200, 200, 100});
    for (const CGPoint place : {CGPoint(20, 110), CGPoint(50, 220)}) {
        tap(place);
        key("Paste");
        type("!");
    }
    EXPECT_EQ(field->text(), "one two!");
    EXPECT_EQ(area->text(), "one two!");
}

TEST_F(Editing, LettersStandWhereTheyAreTypedInATextThatBeginsWithAMark) {
    const std::string mark = "\uFEFF";  // of the first field of a file that another program has written
    const auto area = add<UITextView>({10, 200, 200, 100});
    field->setText(mark + "abc");
    area->setText(mark + "abc");
    for (const CGPoint place : {CGPoint(150, 110), CGPoint(150, 220)}) {
        tap(place);
        type("de");
        key("Backspace");
    }
    EXPECT_EQ(field->text(), mark + "abcd");
    EXPECT_EQ(area->text(), mark + "abcd");
}

TEST_F(Editing, BackspaceTakesAnEmojiWholeAndOtherLettersSignBySign) {
    const auto area = add<UITextView>({10, 200, 200, 100});
    const std::pair<std::string, std::string> cases[] = {{"a🇫🇷🇩🇪", "a🇫🇷"},
                                                         {"a👩‍💻", "a"},
                                                         {"a👍🏽", "a"},
                                                         {"a1️⃣", "a"},
                                                         {"a🏳️‍🌈", "a"},
                                                         {"😀😀", "😀"},
                                                         {"กี่", "กี"},
                                                         {"हि", "ह"},
                                                         {"👍🏽a", "👍🏽"},
                                                         {"🇩🇪\u200B", "🇩🇪"},
                                                         {"👩‍💻🇩🇪", "👩‍💻"}};
    for (const auto& [text, left] : cases)
        for (const CGPoint place : {CGPoint(190, 110), CGPoint(190, 220)}) {
            const auto now = [&] { return place.y < 200 ? field->text() : area->text(); };
            field->setText(text);
            area->setText(text);
            tap(place);
            key("End");
            key("Backspace");
            EXPECT_EQ(now(), left);
            key("Undo");
            EXPECT_EQ(now(), text);
            type("!");
            EXPECT_EQ(now(), text + "!");
            key("Left");
            key("Backspace");
            EXPECT_EQ(now(), left + "!");
        }
    field->setText("1👍🏽");
    tap({190, 110});
    editor.change = [](UITextField&, NSRange, const std::string&) { return false; };
    key("End");
    key("Backspace");
    editor.change = nullptr;
    type("2");
    EXPECT_EQ(field->text(), "1👍🏽2") << "the caret stays where a change is refused";
}

TEST_F(Editing, WhatHoldsNoTextIsntPastedInPlaceOfTheSelectedOne) {
    const auto area = add<UITextView>({10, 200, 200, 100});
    UIPasteboard::generalPasteboard().setString("");  // as with a picture
    for (const CGPoint place : {CGPoint(20, 110), CGPoint(50, 220)}) {
        tap(place);
        type("kept");
        key("SelectAll");
        key("Paste");
    }
    EXPECT_EQ(field->text(), "kept");
    EXPECT_EQ(area->text(), "kept");
}

TEST_F(Editing, AFieldThatHearsNoKeysKeepsItsEdit) {
    const auto next = add<UITextField>({10, 200, 200, 30});
    next->setDelegate(&editor);
    tap({20, 110});
    const auto lock = std::make_shared<UIWindow>(window->frame());
    lock->setWindowLevel(UIWindowLevelAlert + 1);
    lock->makeKeyAndVisible();
    step(1);
    type("blind");
    EXPECT_FALSE(Display::main().pressKey("Tab"));
    lock->close();
    step(1);
    type("a");
    EXPECT_EQ(field->text() + "|" + next->text(), "a|");
}

TEST_F(Editing, AClickInAnAreaPutsTheCaretThereHoweverFarItsTextIsScrolled) {
    const auto area = add<UITextView>({10, 200, 200, 100});
    std::string text;
    for (int i = 0; i != 40; ++i) text += "line\n";
    QWidget stage;
    stage.show();
    HostedWidget::setStage(&stage, 1);
    for (const char* before : {"Up", "SelectAll"}) {
        area->setText(text);
        tap({50, 220});
        key(before);
        auto* const page = stage.findChild<QTextEdit*>();
        page->verticalScrollBar()->setValue(page->verticalScrollBar()->maximum() / 3);
        for (const auto kind : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
            const QPointF place(3, 30);
            QMouseEvent click(kind, place, place, Qt::LeftButton, Qt::LeftButton, Qt::NoModifier);
            QCoreApplication::sendEvent(page->viewport(), &click);
        }
        type("x");
        EXPECT_EQ(area->text().find('x') / 50, 1) << before;
        window->endEditing(true);
        step(1);
    }
    HostedWidget::setStage(nullptr, 1);
}
