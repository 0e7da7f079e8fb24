#include "platform/web/engine/WebPageWidget.h"

#include <QChildEvent>
#include <QCoreApplication>
#include <QDateTime>
#include <QTimer>
#include <QWebEngineScript>
#include <QWebEngineScriptCollection>
#include <QWheelEvent>
#include <memory>

namespace {

// Milliseconds for the page to see a turn of the wheel; a busy one gets twice as long each time.
constexpr int firstWait = 30, lastWait = 1000;

/// Runs after the page's own listeners, apart from its scripts.
const char* const watcher = R"(
var wheelTime = 0, wheelIsUnused = false;
addEventListener('wheel', event => {
    const way = event.deltaY;
    const scrolls = part => {
        const isPage = part === document.scrollingElement;
        const overflow = getComputedStyle(part).overflowY;
        if (isPage ? overflow === 'hidden' : overflow !== 'auto' && overflow !== 'scroll') return false;
        return way < 0 ? part.scrollTop > 0 : part.scrollTop + part.clientHeight < part.scrollHeight - 1;
    };
    const parts = event.composedPath().filter(part => part instanceof Element);
    wheelIsUnused = !event.defaultPrevented && !event.ctrlKey && !parts.some(scrolls);
    wheelTime = Date.now();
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
    const QEvent::Type type = event->type();
    const bool isInput =
        type == QEvent::MouseButtonPress || type == QEvent::TouchBegin || type == QEvent::KeyPress;
    if (isInput && onInput) onInput();
    if (type != QEvent::Wheel || !event->spontaneous()) return QWebEngineView::eventFilter(receiver, event);
    passUnused(std::shared_ptr<QEvent>(event->clone()), QDateTime::currentMSecsSinceEpoch(), firstWait);
    return false;
}

void WebPageWidget::passUnused(const std::shared_ptr<QEvent>& turned, qint64 since, int wait) {
    QTimer::singleShot(wait, this, [=, this] {
        const QString question = "wheelTime < " + QString::number(since) + " ? 'unseen' : wheelIsUnused";
        const auto hear = [=, view = QPointer(this)](const QVariant& answer) {
            QWidget* const around = view ? view->parentWidget() : nullptr;
            if (!around) return;
            if (answer.toString() == "unseen" && wait < lastWait)
                return view->passUnused(turned, since, 2 * wait);
            if (answer.typeId() != QMetaType::Bool || !answer.toBool()) return;
            const auto& wheel = static_cast<const QWheelEvent&>(*turned);
            const QPointF at = wheel.globalPosition();
            QWheelEvent passed(around->mapFromGlobal(at), at, wheel.pixelDelta(), wheel.angleDelta(),
                               wheel.buttons(), wheel.modifiers(), wheel.phase(), wheel.inverted());
            QCoreApplication::sendEvent(around, &passed);
        };
        page()->runJavaScript(question, QWebEngineScript::ApplicationWorld, hear);
    });
}
