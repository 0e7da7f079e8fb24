#include <QtTest/qtesttouch.h>
#include <QCoreApplication>
#include <QDialog>
#include <QDropEvent>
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
    }
    ~ShownWebPages() override { HostedWidget::setStage(nullptr, 1); }

    std::shared_ptr<UIWebView> load(const std::string& markup) {
        const auto web = add<UIWebView>({0, 0, 320, 300});
        web->loadHTMLString("<title>form</title>" + markup);
        EXPECT_TRUE(RunLoop::main().runWhile([&] { return titleOf(*web) != "form"; }, 120));
        return web;
    }
    static std::string titleOf(UIWebView& web) {
        return web.stringByEvaluatingJavaScriptFromString("document.title");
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
    stage.show();
    auto web = load("<input style='position:fixed;inset:0'>");
    tap({50, 50});
    ASSERT_TRUE(RunLoop::main().runWhile([&] { return !stage.focusWidget(); }, 20));
    web->removeFromSuperview();
    web.reset();
    EXPECT_EQ(stage.tabs, 0);
}

TEST_F(ShownWebPages, LetAFingerScrollAroundThemOnceItIsAtTheirEnd) {
    stage.show();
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
    stage.show();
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

TEST_F(ShownWebPages, MayCloseWhileTheUserChoosesAFile) {
    auto web = load("<input type='file' style='position:fixed;inset:0'>");
    QTimer look;
    look.callOnTimeout([&] {
        if (!web || stage.findChildren<QDialog*>().isEmpty()) return;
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

TEST_F(ShownWebPages, OpenNoFileChooserOnceTheyAreCovered) {
    const auto web = load(
        "<input type='file' id='f'><div style='position:fixed;inset:0' onclick='setTimeout(() => { "
        "document.title = `late`; f.click() }, 300)'>");
    bool hasOpened = false;
    QTimer look;
    look.callOnTimeout([&] {
        for (QDialog* const open : stage.findChildren<QDialog*>()) {
            hasOpened = true;
            open->reject();
        }
    });
    look.start(50);
    tap({50, 50});
    web->setHidden(true);
    Display::main().drawIfNeeded();
    EXPECT_TRUE(RunLoop::main().runWhile([&] { return titleOf(*web) != "late"; }, 60));
    wait(0.3);
    EXPECT_FALSE(hasOpened);
}

TEST_F(ShownWebPages, CloseTheirOpenListWhenTheyAreCovered) {
    const auto web = load("<select style='position:fixed;inset:0'><option>one</select>");
    const auto hasList = [&] {
        return std::ranges::any_of(stage.findChildren<QWidget*>(), [](const QWidget* part) {
            return part->windowType() == Qt::Popup && part->isVisible();
        });
    };
    for (const double level : {UIWindowLevelAlert, UIWindowLevelAlert + 1}) {
        tap({50, 50});
        EXPECT_TRUE(RunLoop::main().runWhile([&] { return !hasList(); }, 20)) << level;
        const auto above = std::make_shared<UIWindow>(CGRect(0, 0, 320, 480));
        above->setBackgroundColor(UIColor::whiteColor());
        above->setWindowLevel(level);
        above->makeKeyAndVisible();
        Display::main().drawIfNeeded();
        EXPECT_FALSE(hasList()) << level;
        above->close();
        Display::main().drawIfNeeded();
    }
}

TEST_F(ShownWebPages, AreInPicturesOfTheirScreenAlsoWhileTheyRest) {
    stage.show();
    const auto web = load("<body style='margin:0;height:150px;background:#00ff00'>");
    const auto color = [&] { return web->snapshotImage()->pixelAt(300, 280); };
    EXPECT_TRUE(RunLoop::main().runWhile([&] { return color() != 0xFF00FF00; }, 20)) << std::hex << color();
    web->setHidden(true);
    Display::main().drawIfNeeded();
    wait(1);  // the engine clears a page that rests
    web->setHidden(false);
    EXPECT_EQ(color(), 0xFF00FF00);
}
