#include <QtTest/qtesttouch.h>
#include <QCoreApplication>
#include <QDropEvent>
#include <QFileDialog>
#include <QLineEdit>
#include <QMimeData>
#include <QTimer>
#include <QWheelEvent>
#include <QWidget>
#include <algorithm>

#include "platform/views/HostedWidget.h"
#include "platform/web/UIWebView.h"
#include "support/TestScreen.h"

namespace {

struct ShownWebPages : TestScreen {
    ShownWebPages() {
        stage.resize(320, 480);
        HostedWidget::setStage(&stage, 1);
        stage.show();
    }
    ~ShownWebPages() override { HostedWidget::setStage(nullptr, 1); }

    std::shared_ptr<UIWebView> load(const std::string& markup) {
        const auto web = add<UIWebView>({0, 0, 320, 300});
        web->loadHTMLString("<title>form</title>" + markup);
        EXPECT_TRUE(RunLoop::main().runWhile([&] { return titleOf(*web) != "form"; }, 120));
        // Until its first frame it passes over taps.
        web->stringByEvaluatingJavaScriptFromString(
            "requestAnimationFrame(() => requestAnimationFrame(() => window.isSeen = 1))");
        const auto isSeen = [&] { return web->stringByEvaluatingJavaScriptFromString("window.isSeen"); };
        EXPECT_TRUE(RunLoop::main().runWhile([&] { return isSeen() != "1"; }, 20));
        return web;
    }
    static std::string titleOf(UIWebView& web) {
        return web.stringByEvaluatingJavaScriptFromString("document.title");
    }
    /// A window of the page's own.
    QWidget* opened() const {
        for (QWidget* const part : stage.findChildren<QWidget*>())
            if (part->isWindow() && part->isVisible()) return part;
        return nullptr;
    }
    static void wait(double seconds) {
        RunLoop::main().runWhile([] { return true; }, seconds);
    }

    struct : QWidget {
        bool focusNextPrevChild(bool) override { return ++tabs > 0; }
        void wheelEvent(QWheelEvent* event) override {
            scrolled -= event->pixelDelta().y();
            findChild<QWidget*>()->move(0, -scrolled);
        }
        int tabs = 0, scrolled = 0;
    } stage;
};

}  // namespace

TEST_F(ShownWebPages, StayWhenALinkIsDroppedOnThem) {
    const auto web = load("<input>");
    QMimeData link;
    link.setUrls({QUrl("http://127.0.0.1:9/")});
    const QPointF at(200, 200);
    for (QWidget* const widget : stage.findChildren<QWidget*>()) {
        if (!widget->inherits("QWebEngineView")) continue;
        QDragEnterEvent enter(at.toPoint(), Qt::CopyAction, &link, Qt::LeftButton, {});
        QCoreApplication::sendEvent(widget, &enter);
        QDragMoveEvent move(at.toPoint(), Qt::CopyAction, &link, Qt::LeftButton, {});
        QCoreApplication::sendEvent(widget, &move);
        wait(0.3);  // until the page has answered
        QDropEvent drop(at, Qt::CopyAction, &link, Qt::LeftButton, {});
        QCoreApplication::sendEvent(widget, &drop);
    }
    EXPECT_FALSE(RunLoop::main().runWhile([&] { return titleOf(*web) == "form"; }, 2));
}

TEST_F(ShownWebPages, GrowWithTheWindow) {
    const auto web = load("");
    ASSERT_TRUE(RunLoop::main().runWhile([&] { return web->isLoading(); }, 20));
    wait(0.3);  // the page takes its size
    HostedWidget::setStage(&stage, 2);
    const auto zoom = [&] { return web->stringByEvaluatingJavaScriptFromString("devicePixelRatio"); };
    EXPECT_TRUE(RunLoop::main().runWhile([&] { return zoom() != "2"; }, 20)) << zoom();
}

TEST_F(ShownWebPages, LeaveTheKeyboardToNobodyWhenTheyClose) {
    auto web = load("<input style='position:fixed;inset:0'>");
    tap({50, 50});
    ASSERT_TRUE(RunLoop::main().runWhile([&] { return !stage.focusWidget(); }, 20));
    web->removeFromSuperview();
    web.reset();
    EXPECT_EQ(stage.tabs, 0);
}

TEST_F(ShownWebPages, LetAFingerScrollAroundThemOnceItIsAtTheirEnd) {
    const auto web = load("<meta name='viewport'><body style='margin:0;height:400px'>");
    const std::unique_ptr<QPointingDevice> screen(QTest::createTouchDevice());
    QWidget* const page = stage.findChild<QWidget*>()->focusProxy();
    for (int drag = 0; drag < 30 && stage.scrolled == 0; ++drag) {
        QTest::touchEvent(page, screen.get()).press(0, {100, 250});
        for (int y = 240; y >= 50; y -= 10) {
            wait(0.01);
            QTest::touchEvent(page, screen.get()).move(0, {100, y});
        }
        QTest::touchEvent(page, screen.get()).release(0, {100, 50});
        wait(0.3);
    }
    EXPECT_GT(stage.scrolled, 0);
    EXPECT_EQ(web->stringByEvaluatingJavaScriptFromString("scrollY"), "100");
}

TEST_F(ShownWebPages, KeepTheirNumbersWhenTheWheelScrolls) {
    const std::string field = "<input type='number' value='12' style='display:block;height:100px'>";
    for (const std::string& place :
         {field, "<iframe style='display:block' srcdoc=\"" + field + "\"></iframe>",
          "<div id='part'></div><script>part.attachShadow({mode: 'open'}).innerHTML = `" + field +
              "`</script>"}) {
        const auto web = load("<meta name='viewport'>" + place + "<div style='height:3000px'>");
        const auto state = [&] {
            return web->stringByEvaluatingJavaScriptFromString(
                "(at => at.activeElement?.value + ' ' + (scrollY > 0))"
                "(window.part ? part.shadowRoot : window[0] ? window[0].document : document)");
        };
        ASSERT_TRUE(RunLoop::main().runWhile([&] { return web->isLoading(); }, 20));
        tap({50, 50});
        ASSERT_TRUE(RunLoop::main().runWhile([&] { return state() != "12 false"; }, 20)) << place;
        wait(0.5);  // nobody turns the wheel sooner after a click
        QWidget* const page = stage.findChild<QWidget*>()->focusProxy();
        const QPointF at(50, 50);
        for (int turn = 0; turn < 3; ++turn) {
            QWheelEvent turned(at, page->mapToGlobal(at), {}, {0, -30}, Qt::NoButton, {}, Qt::NoScrollPhase,
                               false);
            QCoreApplication::sendEvent(page, &turned);
            wait(0.3);
        }
        EXPECT_EQ(state(), "12 true") << place;
        web->removeFromSuperview();
    }
}

TEST_F(ShownWebPages, MayCloseWhileTheUserChoosesAFileAndChangesNone) {
    auto web = load("<input type='file' style='position:fixed;inset:0'>");
    QTimer look;
    look.callOnTimeout([&] {
        const auto* const dialog = stage.findChild<QFileDialog*>();
        if (!web || !dialog) return;
        EXPECT_TRUE(dialog->testOption(QFileDialog::ReadOnly));
        web->removeFromSuperview();
        web.reset();
        Display::main().drawIfNeeded();
    });
    look.start(50);
    tap({50, 50});
    EXPECT_TRUE(RunLoop::main().runWhile([&] { return web != nullptr; }, 60));
    wait(0.3);
    EXPECT_TRUE(stage.findChildren<QWidget*>().isEmpty());
}

TEST_F(ShownWebPages, OpenNothingOnceTheUserIsElsewhere) {
    QLineEdit field(&stage);
    field.setGeometry(0, 400, 320, 50);
    field.show();
    const std::unique_ptr<QPointingDevice> screen(QTest::createTouchDevice());
    for (const std::string input : {"type='file'", "type='color'", "type='date'", "list='l'"}) {
        for (const std::string place : {"page", "cover", "field"}) {
            SCOPED_TRACE(input + " " + place);
            const auto web = load("<input " + input +
                                  " id='f'><datalist id='l'><option>one</datalist>"
                                  "<div style='position:fixed;inset:0' onclick='setTimeout(() => { "
                                  "f.focus(); f.showPicker(); document.title = `late` }, 500)'>");
            bool hasOpened = false;
            QTimer look;
            look.callOnTimeout([&] {
                QWidget* const part = opened();
                hasOpened = hasOpened || part;
                if (part) part->close();
            });
            look.start(50);
            QWidget* const page =
                stage.findChildren<QWidget*>(Qt::FindDirectChildrenOnly).back()->focusProxy();
            QTest::touchEvent(page, screen.get()).press(0, {50, 50});
            wait(0.05);
            QTest::touchEvent(page, screen.get()).release(0, {50, 50});
            wait(0.2);
            if (place == "field") field.setFocus();
            web->setHidden(place == "cover");
            Display::main().drawIfNeeded();
            EXPECT_TRUE(RunLoop::main().runWhile([&] { return titleOf(*web) != "late"; }, 60));
            wait(0.3);
            EXPECT_EQ(hasOpened, place == "page");
            web->removeFromSuperview();
        }
    }
}

TEST_F(ShownWebPages, LeaveTheKeyboardToWhoTouchesBesideTheirList) {
    const auto web = load("<select style='position:fixed;inset:0'><option>one</select>");
    for (const QPoint at : {QPoint(50, 290), QPoint(50, 450)}) {
        tap({50, 50});
        ASSERT_TRUE(RunLoop::main().runWhile([&] { return !opened(); }, 20));
        QWidget* const page = stage.focusWidget();
        ASSERT_TRUE(page);
        const QPoint onScreen = stage.mapToGlobal(at);
        QMouseEvent press(QEvent::MouseButtonPress, opened()->mapFromGlobal(onScreen), onScreen,
                          Qt::LeftButton, Qt::LeftButton, {});
        QCoreApplication::sendEvent(opened(), &press);
        EXPECT_EQ(stage.focusWidget(), at.y() < 300 ? page : nullptr);
        EXPECT_TRUE(at.y() < 300 || !opened());
        if (opened()) opened()->close();
    }
}

TEST_F(ShownWebPages, CloseTheirOpenListWhenTheyAreCovered) {
    const auto web = load("<select style='position:fixed;inset:0'><option>one</select>");
    for (const double level : {UIWindowLevelAlert, UIWindowLevelAlert + 1}) {
        tap({50, 50});
        EXPECT_TRUE(RunLoop::main().runWhile([&] { return !opened(); }, 20)) << level;
        const auto above = std::make_shared<UIWindow>(CGRect(0, 0, 320, 480));
        above->setBackgroundColor(UIColor::whiteColor());
        above->setWindowLevel(level);
        above->makeKeyAndVisible();
        Display::main().drawIfNeeded();
        EXPECT_FALSE(opened()) << level;
        above->close();
        Display::main().drawIfNeeded();
    }
}

TEST_F(ShownWebPages, AreInPicturesOfTheirScreenAlsoWhileTheyRest) {
    const auto web = load(
        "<body style='margin:0;background:#00ff00'>"
        "<div style='position:fixed;left:200px;right:0;top:0;bottom:0;background:#ff0000'>");
    const auto color = [&] { return web->snapshotImage()->pixelAt(150, 280); };
    EXPECT_TRUE(RunLoop::main().runWhile([&] { return color() != 0xFF00FF00; }, 20)) << std::hex << color();
    web->setHidden(true);
    Display::main().drawIfNeeded();
    wait(1);                          // the engine clears a page that rests
    web->setFrame({0, 0, 200, 300});  // the device was turned
    web->setHidden(false);
    EXPECT_EQ(color(), 0xFF00FF00) << "seen from its left edge, as wide as before";
}
