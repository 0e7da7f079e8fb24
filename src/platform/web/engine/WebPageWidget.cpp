#include "platform/web/engine/WebPageWidget.h"

#include <QApplication>
#include <QChildEvent>
#include <QCoreApplication>
#include <QDateTime>
#include <QPainter>
#include <QPointer>
#include <QTimer>
#include <QTouchEvent>
#include <QWebEngineScript>
#include <QWebEngineScriptCollection>
#include <QWheelEvent>
#include <cmath>
#include <memory>

#include "platform/web/engine/BrowserPage.h"

namespace {

// Milliseconds for the page to see a turn of the wheel or a move of the finger; a busy one gets twice as long
// each time.
constexpr int firstWait = 30, lastWait = 1000;

/// Runs after the page's own listeners, apart from its scripts.
const char* const watcher = R"(
var moveTime = 0, moveIsUnused = false, fingerAt = NaN;
const note = (event, way) => {
    const scrolls = part => {
        const isPage = part === document.scrollingElement, look = getComputedStyle(part);
        if (event.touches && !/auto|pan-y|manipulation/.test(look.touchAction)) return true;  // a map, say
        const overflow = look.overflowY;
        if (isPage ? overflow === 'hidden' : overflow !== 'auto' && overflow !== 'scroll') return false;
        return way < 0 ? part.scrollTop > 0 : part.scrollTop + part.clientHeight < part.scrollHeight - 1;
    };
    const parts = event.composedPath().filter(part => part instanceof Element);
    moveIsUnused = !event.defaultPrevented && !event.ctrlKey && !parts.some(scrolls);
    moveTime = Date.now();
};
const quietly = {passive: true};
const noteWheel = event => note(event, event.deltaY);
// As soon as somebody listens to the wheel, the engine lets it change the number that has the caret.
const listen = () => {
    const field = document.activeElement;
    const mayChange = field && (field.shadowRoot || field.matches('[type=number], iframe, frame'));
    (mayChange ? removeEventListener : addEventListener)('wheel', noteWheel, quietly);
};
listen();
addEventListener('focus', listen, true);
addEventListener('blur', listen, true);
addEventListener('touchstart', event => {
    fingerAt = event.defaultPrevented ? NaN : event.touches[0].clientY;
}, quietly);
addEventListener('touchmove', event => {
    const way = fingerAt - event.touches[0].clientY;
    fingerAt -= way;
    if (way) note(event, way);
}, quietly);
)";

}  // namespace

void WebPageWidget::watchScrolling() {
    QWebEngineScript script;
    script.setSourceCode(watcher);
    script.setInjectionPoint(QWebEngineScript::DocumentReady);
    script.setWorldId(QWebEngineScript::ApplicationWorld);
    page()->scripts().insert(script);
}

/// While another page or app covers it, the widget stays shown and is only disabled. Its page would go on
/// painting what moves there, 60 times a second. One that rests is white: it is seen as it was, as on its
/// app's card in the switcher.
void WebPageWidget::changeEvent(QEvent* event) {
    QWebEngineView::changeEvent(event);
    if (event->type() != QEvent::EnabledChange) return;
    lastSeen_ = isEnabled() || !isVisible() ? QPixmap() : grab();
    page()->setVisible(isEnabled() && isVisible());
    if (auto* own = dynamic_cast<BrowserPage*>(page()); own && isEnabled()) own->bringSessions();
}

void WebPageWidget::showEvent(QShowEvent* event) {
    QWebEngineView::showEvent(event);
    page()->setVisible(isEnabled());
}

void WebPageWidget::childEvent(QChildEvent* event) {
    QWebEngineView::childEvent(event);
    if (!event->added()) return;
    event->child()->installEventFilter(this);  // the part that hears the mouse
    isTabbed_ = false;
    // A page of another site has a part of its own, which takes the place of the one with the keyboard.
    const auto passKeyboard = [this] {
        if (hasKeyboard() && window()->focusWidget() != focusProxy()) setFocus();
    };
    QMetaObject::invokeMethod(this, passKeyboard, Qt::QueuedConnection);
}

/// The engine passes the keyboard on after the tab key, but also when a page in which something had it gives
/// way to one of another site. Nobody wants to type into the next field then.
bool WebPageWidget::focusNextPrevChild(bool forward) {
    return isTabbed_ && QWebEngineView::focusNextPrevChild(forward);
}

bool WebPageWidget::hasKeyboard() const {
    const QWidget* const typed = window()->focusWidget();
    return typed && isAncestorOf(typed);
}

/// For seconds after a touch a page may open lists, calendars and colours. These are windows that hear every
/// key: also what the user types elsewhere by then.
void WebPageWidget::guardKeys(QWidget& part, const QEvent& event) {
    const QEvent::Type type = event.type();
    const bool isPress = type == QEvent::MouseButtonPress;
    const bool opensInPress = type == QEvent::ShowToParent && QGuiApplication::mouseButtons();
    if (part.isWindow() && (isPress || opensInPress)) {
        const QPoint at =
            isPress ? static_cast<const QMouseEvent&>(event).globalPosition().toPoint() : QCursor::pos();
        // The mask leaves out what something else covers.
        const QPoint here = mapFromGlobal(at);
        const bool isInPage = rect().contains(here) && (mask().isEmpty() || mask().contains(here));
        const bool isInPart = isPress && part.geometry().contains(at);
        const bool isElsewhere =
            !isInPage && !isInPart && window()->rect().contains(window()->mapFromGlobal(at));
        if (isElsewhere && focusProxy()) focusProxy()->clearFocus();
    }
    if ((type != QEvent::ShowToParent && type != QEvent::FocusOut) || hasKeyboard()) return;
    QWidget* const open = type == QEvent::FocusOut ? QApplication::activePopupWidget() : &part;
    // A box that runs a loop of its own begins it only now, and wouldn't end it.
    if (open && open->isWindow() && open->parent() == this && open->windowModality() != Qt::ApplicationModal)
        open->close();
}

bool WebPageWidget::eventFilter(QObject* receiver, QEvent* event) {
    const QEvent::Type type = event->type();
    if (receiver->isWidgetType()) guardKeys(static_cast<QWidget&>(*receiver), *event);
    if (type == QEvent::Paint && !lastSeen_.isNull()) {
        auto& page = static_cast<QWidget&>(*receiver);
        // The device may have been turned since.
        const QSize size = lastSeen_.size().scaled(page.size(), Qt::KeepAspectRatioByExpanding);
        return QPainter(&page).drawPixmap(QRect({}, size), lastSeen_), true;
    }
    const bool isInput =
        type == QEvent::MouseButtonPress || type == QEvent::TouchBegin || type == QEvent::KeyPress;
    if (isInput && onInput) onInput();
    const int key = type == QEvent::KeyPress ? static_cast<const QKeyEvent*>(event)->key() : 0;
    if (key == Qt::Key_Tab || key == Qt::Key_Backtab) isTabbed_ = true;
    if (type == QEvent::Wheel && event->spontaneous()) {
        const std::shared_ptr<QEvent> turned(event->clone());
        whenUnused([=, this] { scrollAround(static_cast<const QWheelEvent&>(*turned)); });
    }
    const bool isFinger = type == QEvent::TouchBegin || type == QEvent::TouchUpdate ||
                          type == QEvent::TouchEnd || type == QEvent::TouchCancel;
    if (isFinger && followFinger(*receiver, static_cast<const QTouchEvent&>(*event))) return true;
    return QWebEngineView::eventFilter(receiver, event);
}

/// True: the page hears nothing of it. Once it moves along with a finger that it couldn't follow itself, that
/// finger is no longer for the page.
bool WebPageWidget::followFinger(QObject& page, const QTouchEvent& touch) {
    if (touch.type() == QEvent::TouchBegin) {
        ++touches_;
        touchedAt_ = mapFromGlobal(touch.points().front().globalPosition());
        restedAt_.reset();
        isFingerAround_ = false;
    }
    if (touch.type() != QEvent::TouchUpdate || touch.pointCount() != 1) return isFingerAround_;
    if (!isFingerAround_ && restedAt_ && restedAt_ != pos()) {
        QTouchEvent end(QEvent::TouchCancel, touch.pointingDevice());
        QCoreApplication::sendEvent(&page, &end);
        isFingerAround_ = true;
    }
    const QEventPoint& finger = touch.points().front();
    const QPoint way = finger.globalPosition().toPoint() - finger.globalLastPosition().toPoint();
    const auto pass = [=, this, touched = touches_] {
        if (touched != touches_) return;
        if (!restedAt_) restedAt_ = pos();
        scrollAround(
            {{}, mapToGlobal(touchedAt_), way, {}, Qt::NoButton, Qt::NoModifier, Qt::NoScrollPhase, false});
    };
    if (isFingerAround_)
        pass();
    else if (std::abs(way.y()) > std::abs(way.x()))
        whenUnused(pass);
    return isFingerAround_;
}

void WebPageWidget::scrollAround(const QWheelEvent& turned) {
    QWidget* const around = parentWidget();
    if (!around) return;
    const QPointF at = turned.globalPosition();
    QWheelEvent passed(around->mapFromGlobal(at), at, turned.pixelDelta(), turned.angleDelta(),
                       turned.buttons(), turned.modifiers(), turned.phase(), turned.inverted());
    QCoreApplication::sendEvent(around, &passed);
}

void WebPageWidget::whenUnused(const std::function<void()>& act) {
    ask(act, QDateTime::currentMSecsSinceEpoch(), firstWait);
}

void WebPageWidget::ask(const std::function<void()>& act, qint64 since, int wait) {
    QTimer::singleShot(wait, this, [=, this] {
        const QString question = "moveTime < " + QString::number(since) + " ? 'unseen' : moveIsUnused";
        const auto hear = [=, view = QPointer(this)](const QVariant& answer) {
            if (!view) return;
            if (answer.toString() == "unseen" && wait < lastWait) return view->ask(act, since, 2 * wait);
            if (answer.typeId() == QMetaType::Bool && answer.toBool()) act();
        };
        page()->runJavaScript(question, QWebEngineScript::ApplicationWorld, hear);
    });
}
