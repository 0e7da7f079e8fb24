#include <QCoreApplication>
#include <QDropEvent>
#include <QMimeData>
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
