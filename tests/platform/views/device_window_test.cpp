#include "platform/views/DeviceWindow.h"

#include <qtestsupport_gui.h>
#include <QAbstractEventDispatcher>
#include <QCoreApplication>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMainWindow>
#include <QPainter>
#include <QPointingDevice>
#include <QWheelEvent>
#include <QWindow>
#include <array>
#include <cstring>

#include "platform/controls/EditorHost.h"
#include "platform/controls/UILabel.h"
#include "platform/controls/UITextField.h"
#include "platform/scroll/UIScrollView.h"
#include "platform/views/HostedWidget.h"
#include "support/TestScreen.h"

Q_GUI_EXPORT void qt_handleMouseEvent(QWindow*, const QPointF& local, const QPointF& global,
                                      Qt::MouseButtons state, Qt::MouseButton, QEvent::Type,
                                      Qt::KeyboardModifiers, int timestamp);

/// Qt lets this class make events that count as the window system's.
class QSpontaneKeyEvent {
  public:
    static void mark(QEvent& event) { event.m_spont = true; }
};

namespace {

class WindowFinder : public QObject {
  public:
    WindowFinder() { QCoreApplication::instance()->installEventFilter(this); }
    QMainWindow* found = nullptr;

  private:
    bool eventFilter(QObject* receiver, QEvent* event) override {
        if (event->type() == QEvent::Show && !found) found = qobject_cast<QMainWindow*>(receiver);
        return false;
    }
};

class TouchedWindow : public TestScreen {
  protected:
    TouchedWindow() {
        device.show();
        turn();
        system = finder.found->windowHandle();
    }
    static void turn() {
        for (int i = 0; i < 5; ++i) QCoreApplication::processEvents(), step(0.01);
    }
    void touch(CGPoint at) {
        for (const auto state : {QEventPoint::State::Pressed, QEventPoint::State::Released}) touch(at, state);
    }
    void touch(CGPoint at, QEventPoint::State state) {
        static QPointingDevice* const screen = QTest::createTouchDevice();
        const QPoint place = finder.found->centralWidget()->mapTo(finder.found, QPoint(int(at.x), int(at.y)));
        qt_handleTouchEvent(system, screen, {{1, state, place, system->mapToGlobal(QPointF(place))}});
    }
    void mouse(CGPoint at, bool isDown) {
        const QPoint place = finder.found->centralWidget()->mapTo(finder.found, QPoint(int(at.x), int(at.y)));
        qt_handleMouseEvent(system, place, system->mapToGlobal(QPointF(place)),
                            isDown ? Qt::LeftButton : Qt::NoButton, Qt::LeftButton,
                            isDown ? QEvent::MouseButtonPress : QEvent::MouseButtonRelease, {}, 0);
    }

    WindowFinder finder;
    DeviceWindow device{""};
    QWindow* system = nullptr;
};

}  // namespace

TEST_F(TouchedWindow, LettersThatAnInputMethodAnswersLateStayInTheFieldThatTheyWereTypedInto) {
    const auto one = add<UITextField>({10, 100, 200, 30}), two = add<UITextField>({10, 200, 200, 30});
    touch({20, 110});
    turn();
    ASSERT_TRUE(one->isEditing());

    EditorHost::composeText("n");
    std::array<uint32_t, 8> pressed = {2, 1};  // as X11 tells of a key: its kind and its time
    qintptr result = 0;
    for (int letter = 0; letter < 2; ++letter)
        QAbstractEventDispatcher::instance()->filterNativeEvent("xcb_generic_event_t", pressed.data(),
                                                                &result);
    touch({20, 210});
    turn();
    EditorHost::composeText("ni");
    turn();
    EditorHost::composeText("你");
    turn();
    EXPECT_EQ(one->text() + "|" + two->text(), "你|");

    pressed[1] = 2;
    QAbstractEventDispatcher::instance()->filterNativeEvent("xcb_generic_event_t", pressed.data(), &result);
    touch({20, 110});
    turn();
    QKeyEvent late(QEvent::KeyPress, Qt::Key_A, Qt::NoModifier, "a");
    late.setTimestamp(2);
    QSpontaneKeyEvent::mark(late);
    QCoreApplication::instance()->notify(system, &late);
    turn();
    EXPECT_EQ(one->text() + "|" + two->text(), "你|a");
    EXPECT_TRUE(one->isEditing());

    constexpr quint32 code = 38;
    pressed = {2 | code << 8, 3};
    QAbstractEventDispatcher::instance()->filterNativeEvent("xcb_generic_event_t", pressed.data(), &result);
    touch({20, 210});
    turn();
    QKeyEvent withoutTime(QEvent::KeyPress, Qt::Key_B, Qt::NoModifier, code, 0, 0, "b");
    QSpontaneKeyEvent::mark(withoutTime);
    QCoreApplication::instance()->notify(system, &withoutTime);
    turn();
    EXPECT_EQ(one->text() + "|" + two->text(), "你b|a");
    EXPECT_TRUE(two->isEditing()) << "the tap waits no longer than for its key";
}

TEST_F(TouchedWindow, AFlickRunsOnByTheTimesThatTheWindowSystemTells) {
    const auto list = add<UIScrollView>({0, 0, 320, 480});
    list->setContentSize({320, 5000});
    // The machine may be too busy to move a finger fast.
    for (int tries = 0; tries < 10 && list->contentOffset().y <= 100; ++tries) {
        list->setContentOffset({});
        touch({100, 400}, QEventPoint::State::Pressed);
        for (int at = 380; at >= 300; at -= 20) {
            usleep(15'000);
            touch({100, CGFloat(at)}, QEventPoint::State::Updated);
        }
        touch({100, 300}, QEventPoint::State::Released);
        turn();
        step(5);
    }
    EXPECT_GT(list->contentOffset().y, 100);
    EXPECT_LT(list->contentOffset().y, 1000);
}

TEST_F(TouchedWindow, ANotchOfTheWheelIsAsLongWhateverTheMousesDriverCountsIn) {
    const auto list = add<UIScrollView>({0, 0, 320, 400});
    list->setContentSize({320, 2000});
    for (const int driversOwn : {0, 15, 120}) {
        list->setContentOffset({});
        QWidget* const stage = finder.found->centralWidget();
        const QPointF at(100, 100);
        QWheelEvent notch(at, stage->mapToGlobal(at), {0, -driversOwn}, {0, -120}, Qt::NoButton, {},
                          Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(stage, &notch);
        turn();
        EXPECT_EQ(list->contentOffset().y, 40) << driversOwn;
    }
}

TEST_F(TouchedWindow, AClickGoesToWhatWasSeenThoughTheWordThatItEndsTakesThatAway) {
    const auto field = add<UITextField>({10, 100, 200, 30});
    const auto row = add<UIControl>({10, 200, 200, 30});
    struct Search : Weakable, UITextFieldDelegate {
        UIView* row = nullptr;
        bool textFieldShouldChangeCharactersInRange(UITextField&, NSRange, const std::string&) override {
            return row->setHidden(true), true;
        }
    } search;
    search.row = row.get();
    field->setDelegate(&search);
    std::string chosen;
    row->addTarget(
        nullptr, [&](UIControl&) { chosen = field->text(); }, UIControlEventTouchUpInside);
    touch({20, 110});
    turn();
    EditorHost::composeText("你");
    touch({20, 210});
    turn();
    EXPECT_EQ(chosen, "你");
}

TEST_F(TouchedWindow, AQuestionThatAClickLeadsToIsAnsweredByTheNextOne) {
    const auto field = add<UITextField>({10, 100, 200, 30});
    const auto yes = add<UIControl>({10, 200, 200, 30});
    bool isAnswered = false, wasAnsweredInTime = false;
    yes->addTarget(
        nullptr, [&](UIControl&) { isAnswered = true; }, UIControlEventTouchUpInside);
    struct Asking : Weakable, UITextFieldDelegate {
        std::function<void()> ask;
        bool textFieldShouldChangeCharactersInRange(UITextField&, NSRange, const std::string&) override {
            if (ask) std::exchange(ask, nullptr)();
            return true;
        }
    } asking;
    field->setDelegate(&asking);
    touch({20, 110});
    turn();
    EditorHost::composeText("n");
    std::array<uint32_t, 8> pressed = {2, 1};
    qintptr result = 0;
    QAbstractEventDispatcher::instance()->filterNativeEvent("xcb_generic_event_t", pressed.data(), &result);
    mouse({20, 110}, true);  // waits for the key
    turn();
    asking.ask = [&] {
        mouse({20, 110}, false);
        turn();
        mouse({20, 210}, true);
        mouse({20, 210}, false);
        turn();
        wasAnsweredInTime = isAnswered;
    };
    EditorHost::composeText("ni");
    turn();
    EXPECT_FALSE(asking.ask);
    EXPECT_TRUE(wasAnsweredInTime);
}

TEST_F(TouchedWindow, AWordThatIsStillUnderlinedAtAClickIsTypedOnceInWebPagesToo) {
    const auto field = add<UITextField>({10, 100, 200, 30});
    QLineEdit page(finder.found->centralWidget());  // any widget that isn't one of ours
    page.setGeometry(10, 200, 200, 30);
    page.show();
    page.setFocus();
    const auto compose = [](QObject* place, const char* shown, const char* typed) {
        QInputMethodEvent word(shown, {});
        word.setCommitString(typed);
        QCoreApplication::sendEvent(place, &word);
    };
    compose(&page, "동", "");
    touch({20, 110});
    turn();
    ASSERT_TRUE(field->isEditing());
    compose(finder.found->focusWidget(), "", "동");
    EXPECT_EQ(page.text().toStdString() + "|" + field->text(), "동|");

    EditorHost::composeText("길");
    mouse({100, 215}, true);
    EXPECT_EQ(field->text(), "길");
    compose(&page, "", "길");
    EXPECT_EQ(page.text().toStdString(), "동");
    compose(&page, "길", "");
    compose(&page, "", "길");
    EXPECT_EQ(page.text().toStdString(), "동길") << "the user has typed it again";
}

TEST_F(TouchedWindow, WhatAWebPagePaintsIsSeenThroughTheWordsThatLieOverIt) {
    struct Page : QWidget {
        Page() { setAttribute(Qt::WA_OpaquePaintEvent); }
        void paintEvent(QPaintEvent*) override { QPainter(this).fillRect(rect(), color); }
        QColor color = Qt::white;
    };
    struct Site : UIView {
        using UIView::UIView;
        void drawRect(const CGRect&, CGContext& context) override { host.draw(context); }
        QWidget* const widget = new QWidget;
        Page* const page = new Page;
        HostedWidget host{*this, widget, [this] { return bounds(); }};
    };
    const auto site = add<Site>({0, 100, 320, 200});
    site->page->setParent(site->widget);
    site->page->resize(320, 200);
    site->page->show();
    add<UILabel>({100, 150, 100, 50});
    turn();
    for (const QColor color : {Qt::red, Qt::blue}) {
        site->page->color = color;
        site->page->update();
        turn();
        const QImage seen = finder.found->centralWidget()->grab().toImage();
        for (const QPoint at : {QPoint(50, 160), QPoint(150, 180)}) EXPECT_EQ(seen.pixelColor(at), color);
    }
}
