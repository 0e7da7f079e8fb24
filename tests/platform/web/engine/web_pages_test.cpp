#include <QCoreApplication>
#include <QDialog>
#include <QDropEvent>
#include <QMimeData>
#include <QTimer>
#include <QWidget>

#include "platform/views/HostedWidget.h"
#include "platform/web/UIWebView.h"
#include "support/TestScreen.h"

using WebPages = TestScreen;

TEST_F(WebPages, StayWhenALinkIsDroppedOnThem) {
    QWidget stage;
    stage.resize(320, 480);
    HostedWidget::setStage(&stage, 1);
    const auto web = add<UIWebView>({0, 0, 320, 300});
    const auto isShown = [&] {
        return web->stringByEvaluatingJavaScriptFromString("document.title") == "form";
    };
    web->loadHTMLString("<title>form</title><input>");
    ASSERT_TRUE(RunLoop::main().runWhile([&] { return !isShown(); }, 120));

    QMimeData link;
    link.setUrls({QUrl("http://127.0.0.1:9/")});
    const QPointF at(200, 200);
    for (QWidget* const widget : stage.findChildren<QWidget*>()) {
        if (!widget->inherits("QWebEngineView")) continue;
        QDragEnterEvent enter(at.toPoint(), Qt::CopyAction, &link, Qt::LeftButton, {});
        QCoreApplication::sendEvent(widget, &enter);
        QDragMoveEvent move(at.toPoint(), Qt::CopyAction, &link, Qt::LeftButton, {});
        QCoreApplication::sendEvent(widget, &move);
        RunLoop::main().runWhile([] { return true; }, 0.3);  // until the page has answered
        QDropEvent drop(at, Qt::CopyAction, &link, Qt::LeftButton, {});
        QCoreApplication::sendEvent(widget, &drop);
    }
    RunLoop::main().runWhile(isShown, 2);
    EXPECT_TRUE(isShown());
    HostedWidget::setStage(nullptr, 1);
}

TEST_F(WebPages, MayCloseWhileTheUserChoosesAFile) {
    QWidget stage;
    stage.resize(320, 480);
    HostedWidget::setStage(&stage, 1);
    auto web = add<UIWebView>({0, 0, 320, 300});
    web->loadHTMLString("<title>form</title><input type='file' style='position:fixed;inset:0'>");
    const auto isShown = [&] {
        return web->stringByEvaluatingJavaScriptFromString("document.title") == "form";
    };
    ASSERT_TRUE(RunLoop::main().runWhile([&] { return !isShown(); }, 120));
    bool hasClosed = false;
    QTimer look;
    look.callOnTimeout([&] {
        if (hasClosed || stage.findChildren<QDialog*>().isEmpty()) return;
        web->removeFromSuperview();
        web.reset();
        hasClosed = true;
        Display::main().drawIfNeeded();
    });
    look.start(50);
    Display::main().touch(UITouchPhase::Began, {50, 50});
    Display::main().touch(UITouchPhase::Ended, {50, 50});
    EXPECT_TRUE(RunLoop::main().runWhile([&] { return !hasClosed; }, 60));
    RunLoop::main().runWhile([] { return true; }, 0.3);
    EXPECT_TRUE(stage.findChildren<QWidget*>().isEmpty());
    HostedWidget::setStage(nullptr, 1);
}
