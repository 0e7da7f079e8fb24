#include "platform/web/engine/WebPageWidget.h"

#include <QChildEvent>
#include <QCoreApplication>
#include <QTimer>
#include <QWebEngineScript>
#include <QWebEngineScriptCollection>
#include <QWheelEvent>
#include <memory>

namespace {

constexpr int answerTime = 30;  // milliseconds for the page to see a turn of the wheel

/// Runs after the page's own listeners, apart from its scripts.
const char* const watcher = R"(
var unusedWheelTime = -1000;
addEventListener('wheel', event => {
    const way = event.deltaY;
    const scrolls = part => {
        const isPage = part === document.scrollingElement;
        const overflow = getComputedStyle(part).overflowY;
        if (isPage ? overflow === 'hidden' : overflow !== 'auto' && overflow !== 'scroll') return false;
        return way < 0 ? part.scrollTop > 0 : part.scrollTop + part.clientHeight < part.scrollHeight - 1;
    };
    const parts = event.composedPath().filter(part => part instanceof Element);
    const isUnused = !event.defaultPrevented && !event.ctrlKey && !parts.some(scrolls);
    unusedWheelTime = isUnused ? performance.now() : -1000;
}, {passive: true});
)";

}  // namespace

void WebPageWidget::watchWheel() {
    QWebEngineScript script;
    script.setSourceCode(watcher);
    script.setInjectionPoint(QWebEngineScript::DocumentReady);
    script.setWorldId(QWebEngineScript::ApplicationWorld);
    page()->scripts().insert(script);
}

void WebPageWidget::childEvent(QChildEvent* event) {
    if (event->added()) event->child()->installEventFilter(this);  // the part that hears the mouse
    QWebEngineView::childEvent(event);
}

bool WebPageWidget::eventFilter(QObject* receiver, QEvent* event) {
    if (event->type() != QEvent::Wheel || !event->spontaneous())
        return QWebEngineView::eventFilter(receiver, event);
    const std::shared_ptr<QEvent> turned(event->clone());
    QTimer::singleShot(answerTime, this, [this, turned] {
        const char* const question = "performance.now() - unusedWheelTime < 500";
        page()->runJavaScript(question, QWebEngineScript::ApplicationWorld,
                              [view = QPointer(this), turned](const QVariant& isUnused) {
                                  QWidget* const around = view ? view->parentWidget() : nullptr;
                                  if (!around || !isUnused.toBool()) return;
                                  const auto& wheel = static_cast<const QWheelEvent&>(*turned);
                                  const QPointF at = wheel.globalPosition();
                                  QWheelEvent passed(around->mapFromGlobal(at), at, wheel.pixelDelta(),
                                                     wheel.angleDelta(), wheel.buttons(), wheel.modifiers(),
                                                     wheel.phase(), wheel.inverted());
                                  QCoreApplication::sendEvent(around, &passed);
                              });
    });
    return false;
}
