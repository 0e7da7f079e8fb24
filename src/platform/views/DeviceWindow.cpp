#include "platform/views/DeviceWindow.h"

#include <QAbstractNativeEventFilter>
#include <QActionGroup>
#include <QBackingStore>
#include <QCloseEvent>
#include <QElapsedTimer>
#include <QInputMethod>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QLayout>
#include <QLibraryInfo>
#include <QLocale>
#include <QMainWindow>
#include <QMenuBar>
#include <QMouseEvent>
#include <QPainter>
#include <QPointer>
#include <QScreen>
#include <QTimer>
#include <QTouchEvent>
#include <QTranslator>
#include <QWindow>
#include <algorithm>
#include <cmath>
#include <cstring>
#include <map>
#include <vector>

#include "platform/controls/EditorHost.h"
#include "platform/device/DesktopScale.h"
#include "platform/device/DeviceRecord.h"
#include "platform/device/DoubleClick.h"
#include "platform/device/MachineSleep.h"
#include "platform/device/NSBundle.h"
#include "platform/loop/Moment.h"
#include "platform/loop/QtLoopHost.h"
#include "platform/loop/RunLoop.h"
#include "platform/views/Display.h"
#include "platform/views/EarlyKeys.h"
#include "platform/views/HostedWidget.h"
#include "platform/views/KeyAnswers.h"
#include "platform/views/TouchDispatcher.h"
#include "platform/views/UIView.h"

namespace {

constexpr double wheelStep = 40;  // points for a notch
constexpr int zooms[] = {50, 60, 75, 100, 125, 150, 200};
constexpr double mostOfTheDesktop = 0.85;
constexpr int mostKeyPauses = 25;
// Milliseconds.
constexpr int keyPause = 20;
constexpr int soonestRepeat = 150;  // no key that is held repeats itself before

/// Qt's editors bring a menu of their own, and its browser a question; they speak the client's language.
class QtsOwnTexts : public QTranslator {
  public:
    using QTranslator::QTranslator;
    bool isEmpty() const override { return false; }
    QString translate(const char*, const char* english, const char*, int) const override {
        static constexpr std::pair<std::string_view, const char*> keys[] = {
            {"&Undo", "edit.undo"},
            {"&Redo", "edit.redo"},
            {"Cu&t", "edit.cut"},
            {"&Copy", "edit.copy"},
            {"&Paste", "edit.paste"},
            {"Delete", "edit.delete"},
            {"Select All", "edit.selectAll"},
            {"Are you sure you want to leave this page? Changes that you made may not be saved.",
             "web.leave"}};
        for (const auto& [text, key] : keys)
            if (text == english) return QString::fromStdString(NSLocalizedString(key));
        return {};
    }
};

/// On many desktops an input method is asked about each key, also for Latin letters, and answers a moment
/// later. When the client was busy, clicks that were made after the keys would come first.
class AskedKeys : public QAbstractNativeEventFilter {
  public:
    AskedKeys() { QCoreApplication::instance()->installNativeEventFilter(this); }
    /// Whether the key has been held down since its last press: Qt doesn't always see that.
    bool noteAnswer(const QKeyEvent& key) {
        const auto answered = std::ranges::find_if(asked_, [&key](const Asked& one) {
            return key.timestamp() ? one.time == key.timestamp() : one.code == key.nativeScanCode();
        });
        if (answered == asked_.end()) return key.isAutoRepeat();
        const bool isHeld = answered->isHeld;
        lastAnswered_ = answered->time;
        asked_.erase(asked_.begin(), answered + 1);  // those before it were for the input method
        return isHeld;
    }
    /// It keeps the letters of a word, and shows the word anew with each.
    void noteComposing(const QInputMethodEvent& event) {
        if (!event.preeditString().isEmpty() && !asked_.empty()) asked_.erase(asked_.begin());
    }
    bool haveAllCome() const { return asked_.empty(); }
    /// Some input methods forget the time of the keys that they leave to us.
    quint64 timeOf(const QInputEvent& event) const {
        return event.timestamp() ? event.timestamp() : lastAnswered_;
    }
    /// Unless the client was busy, nobody is as fast between a letter and a click.
    bool mayStillCome() const { return !haveAllCome() && since_.isValid() && since_.elapsed() < 100; }

  private:
    bool nativeEventFilter(const QByteArray& kind, void* event, qintptr*) override {
        constexpr uint8_t KeyPress = 2, KeyRelease = 3, WithoutSender = 0x7f;
        if (kind != "xcb_generic_event_t") return false;
        const auto* const bytes = static_cast<const uint8_t*>(event);
        const int type = bytes[0] & WithoutSender;
        if (type != KeyPress && type != KeyRelease) return false;
        Asked key{bytes[1], 0, false};
        std::memcpy(&key.time, bytes + 4, sizeof key.time);
        if (type == KeyRelease) {
            lastReleased_ = key;
            return false;
        }
        key.isHeld = key.code == lastReleased_.code && key.time == lastReleased_.time;
        asked_.push_back(key);
        since_.start();
        return false;
    }
    struct Asked {
        uint8_t code;
        uint32_t time;  // of the window system
        bool isHeld;    // it seems to be let go and pressed again at once
    };
    std::vector<Asked> asked_;
    Asked lastReleased_{};
    uint32_t lastAnswered_ = 0;
    QElapsedTimer since_;
};

/// The picture of the screen, with the editors and web pages that lie on it.
class Stage : public QWidget {
  public:
    Stage() {
        QCoreApplication::instance()->installEventFilter(this);
        letGo_.setSingleShot(true);
        letGo_.callOnTimeout(this, [this] { endLetGo(); });
        keysToCome_.setSingleShot(true);
        // Many short pauses: a long one may be over before a busy client has looked for the keys.
        keysToCome_.callOnTimeout(this, [this] {
            if (!keys_.haveAllCome() && ++keyPauses_ < mostKeyPauses) return keysToCome_.start(keyPause);
            for (auto& [time, turn] : std::exchange(inOrder_, {})) RunLoop::main().post(std::move(turn));
        });
        setAttribute(Qt::WA_OpaquePaintEvent);
        setAttribute(Qt::WA_AcceptTouchEvents);
        setFocusPolicy(Qt::NoFocus);  // a click beside an editor leaves it the keyboard
        Display::main().setOnChanged([this](const CGRect& area) {
            if (area.isEmpty()) return onTurned();
            update(QRectF(area.origin.x * zoom_, area.origin.y * zoom_, area.size.width * zoom_,
                          area.size.height * zoom_)
                       .toAlignedRect()
                       .adjusted(-1, -1, 1, 1));
        });
    }
    ~Stage() override {
        Display::main().setOnChanged({});
        HostedWidget::setStage(nullptr, 1);
    }

    void setZoom(double zoom) {
        zoom_ = zoom;
        fit();
    }
    /// The screen has another size. Sets the zoom.
    std::function<void()> onTurned = [this] { fit(); };

  protected:
    void paintEvent(QPaintEvent* event) override {
        const QImage& pixels = Display::main().pixels();
        if (pixels.isNull()) return;
        const double ratio = pixels.width() / static_cast<double>(width());
        const QRect area = event->rect();
        QPainter(this).drawImage(
            QRectF(area), pixels,
            QRectF(area.x() * ratio, area.y() * ratio, area.width() * ratio, area.height() * ratio));
    }

    void mousePressEvent(QMouseEvent* event) override {
        if (event->button() == Qt::LeftButton) touch(UITouchPhase::Began, event->position(), *event);
    }
    void mouseMoveEvent(QMouseEvent* event) override {
        if (event->buttons() & Qt::LeftButton) touch(UITouchPhase::Moved, event->position(), *event);
    }
    void mouseReleaseEvent(QMouseEvent* event) override {
        if (event->button() == Qt::LeftButton) touch(UITouchPhase::Ended, event->position(), *event);
    }
    void wheelEvent(QWheelEvent* event) override {
        // A finger on a web page tells pixels alone. Under X11 those of a mouse are in a unit of its driver.
        const bool arePixelsExact =
            event->angleDelta().isNull() ||
            (!event->pixelDelta().isNull() && qApp->property("platformName") == "wayland");
        QPointF way = arePixelsExact ? QPointF(event->pixelDelta()) / zoom_
                                     : QPointF(event->angleDelta()) / 120 * wheelStep;
        if (event->modifiers() & Qt::ShiftModifier) way = way.transposed();
        const bool zooms = event->modifiers() & Qt::ControlModifier;
        later(*event, [at = toPoints(event->position()), way, zooms] {
            if (zooms)
                Display::main().zoom(at, std::pow(1.1, way.y() / wheelStep));
            else
                Display::main().wheel(at, {-way.x(), -way.y()});
        });
    }

    /// Keys and clicks must not overtake a click that still waits for its turn: it may give a field the
    /// keyboard, or take away the editor that lies under the mouse. Some keys answer a box that asks
    /// something before they are anybody else's.
    bool eventFilter(QObject* receiver, QEvent* event) override {
        // A web page that is covered as a whole only makes its next picture: by a timer.
        if (event->type() == QEvent::Paint ||
            (event->type() == QEvent::Timer && receiver->inherits("QQuickWidget")))
            HostedWidget::notePainted(qobject_cast<QWidget*>(receiver));
        if (event->type() == QEvent::InputMethod) {
            const auto& word = static_cast<QInputMethodEvent&>(*event);
            keys_.noteComposing(word);
            goOnWhenAllKeysHaveCome();
            if (!EditorHost::noteComposingInPage(*receiver, word)) return true;
        }
        const bool isKey = event->type() == QEvent::KeyPress || event->type() == QEvent::KeyRelease ||
                           event->type() == QEvent::ShortcutOverride;
        if (isKey && HostedWidget::isCoveredWebPage(qobject_cast<QWidget*>(receiver))) {
            event->ignore();  // it goes on to the window
            return true;
        }
        if (event->type() == QEvent::KeyPress) HostedWidget::revealWebPage(qobject_cast<QWidget*>(receiver));
        const bool isInput = event->spontaneous() && receiver == window()->windowHandle();
        if (isInput && isOfFinger(*event)) {
            auto& touch = static_cast<QTouchEvent&>(*event);
            const bool ends = event->type() == QEvent::TouchEnd || event->type() == QEvent::TouchCancel;
            const QPointF place = touch.pointCount() > 0 ? touch.point(0).globalPosition() : QPointF();
            if (isStray(event->type() == QEvent::TouchBegin, ends, place, touch)) return true;
        }
        if (isInput) isPassingOn_ = false;  // it may answer what that click has led to
        const bool isDown = event->type() == QEvent::MouseButtonPress ||
                            event->type() == QEvent::MouseButtonDblClick ||
                            event->type() == QEvent::TouchBegin;
        if (isInput && isDown) {
            early_.clicked();
            KeyAnswers::clicked();
        }
        if (isInput && isDown && keys_.mayStillCome()) {
            keyPauses_ = 0;
            keysToCome_.start(keyPause);
        }
        if (isInput && isOfMouse(*event)) {
            if (waiting_ == 0 && !keysToCome_.isActive()) {
                acceptComposedBefore(*event);
                return isStrayClick(static_cast<QMouseEvent&>(*event));
            }
            // Not a clone: its place would follow the mouse.
            const auto& click = static_cast<QMouseEvent&>(*event);
            later(click,
                  [this, type = click.type(), at = click.position(), inWindow = click.scenePosition(),
                   onScreen = click.globalPosition(), button = click.button(), buttons = click.buttons(),
                   keys = click.modifiers(), device = click.pointingDevice(), time = click.timestamp()] {
                      QMouseEvent waited(type, at, inWindow, onScreen, button, buttons, keys, device);
                      waited.setTimestamp(time);
                      if (!isStrayClick(waited)) passOn(waited);
                  });
            return true;
        }
        const bool isPress = event->type() == QEvent::KeyPress;
        if (!isInput || (!isPress && event->type() != QEvent::KeyRelease)) return false;
        const auto& key = static_cast<QKeyEvent&>(*event);
        const bool isHeld = isPress && keys_.noteAnswer(key);
        if (isPress && !isHeld && letGo_.isActive()) endLetGo();
        // Held, it would send a form again and again, and answer what has come for it. Lines are written so.
        const bool isMeantOnce = EarlyKeys::isReturn(key) || key.key() == Qt::Key_Escape;
        if (!isMeantOnce || writesLines()) return passKey(key);
        if (isHeld) {
            letGo_.stop();
            return true;
        }
        if (isPress) struck_.start();
        if (struck_.isValid() && struck_.elapsed() < soonestRepeat) return passKey(key);
        // A key that is held seems to be let go now and then, and some web pages act on that.
        released_.reset(key.clone());
        letGo_.start(keyPause);
        return true;
    }

    bool event(QEvent* event) override {
        if (!isOfFinger(*event)) return QWidget::event(event);
        if (event->type() == QEvent::TouchCancel) {  // names no finger
            later(*static_cast<QTouchEvent*>(event), [] { Display::main().cancelTouches(); });
            return true;
        }
        for (const QEventPoint& point : static_cast<QTouchEvent*>(event)->points()) {
            const UITouchPhase phase = point.state() == QEventPoint::State::Pressed    ? UITouchPhase::Began
                                       : point.state() == QEventPoint::State::Released ? UITouchPhase::Ended
                                                                                       : UITouchPhase::Moved;
            touch(phase, point.position(), *static_cast<QTouchEvent*>(event), point.id() + 1);
        }
        return true;
    }

  private:
    void endLetGo() {
        letGo_.stop();
        if (!passKey(*released_)) QCoreApplication::sendEvent(window()->windowHandle(), released_.get());
    }

    bool hasCaret() const {  // somewhere, in an editor or a web page
        const QWidget* const typed = window()->focusWidget();
        return typed && typed != window();
    }

    bool isEarly(const QKeyEvent& key) {
        return early_.take(key, static_cast<double>(keys_.timeOf(key)) / 1000);
    }

    void strike(const QKeyEvent& key) {
        for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease}) {
            QKeyEvent one(type, key.key(), key.modifiers(), key.text());
            if (!passKey(one, false)) QCoreApplication::sendEvent(window()->windowHandle(), &one);
        }
    }

    /// False leaves it to Qt.
    bool passKey(const QKeyEvent& key, bool mayBeEarly = true) {
        const bool isPress = key.type() == QEvent::KeyPress;
        const int code = key.key();
        const char* const answer = code == Qt::Key_Escape                            ? "Escape"
                                   : code == Qt::Key_Return || code == Qt::Key_Enter ? "Return"
                                   : code == Qt::Key_Up                              ? "Up"
                                   : code == Qt::Key_Down                            ? "Down"
                                   : code == Qt::Key_Tab                             ? "Tab"
                                   : code == Qt::Key_Backtab                         ? "Backtab"
                                                                                     : nullptr;
        if (isPress && !answer) KeyAnswers::typed();
        if (!answer && waiting_ == 0) return mayBeEarly && isEarly(key);
        later(key, [this, answer, isPress, code, mayBeEarly, kept = std::shared_ptr<QEvent>(key.clone())] {
            const auto isTyped = [&] { return mayBeEarly && isEarly(static_cast<const QKeyEvent&>(*kept)); };
            if (early_.isWaiting() && isTyped()) return;
            if (isPress && answer) early_.endWord();
            // Letting it go isn't for what lies below the box, either.
            const bool isTaken = isPress ? answer && KeyAnswers::press(answer) : takenKey_ == code;
            if (isPress) takenKey_ = isTaken ? code : 0;
            if (!isTaken && !isTyped()) QCoreApplication::sendEvent(window()->windowHandle(), kept.get());
        });
        goOnWhenAllKeysHaveCome();
        return true;
    }

    CGPoint toPoints(QPointF at) const { return {at.x() / zoom_, at.y() / zoom_}; }

    static bool writesLines() {
        return QInputMethod::queryFocusObject(Qt::ImHints, {}).toInt() & Qt::ImhMultiLine;
    }

    static bool isOfMouse(const QEvent& event) {
        return event.type() == QEvent::MouseButtonPress || event.type() == QEvent::MouseButtonRelease ||
               event.type() == QEvent::MouseButtonDblClick || event.type() == QEvent::MouseMove;
    }

    static bool isOfFinger(const QEvent& event) {
        return event.type() == QEvent::TouchBegin || event.type() == QEvent::TouchUpdate ||
               event.type() == QEvent::TouchEnd || event.type() == QEvent::TouchCancel;
    }

    void goOnWhenAllKeysHaveCome() {
        if (keysToCome_.isActive() && keys_.haveAllCome()) keysToCome_.start(0);
    }

    /// A web page takes the keyboard with the press.
    void acceptComposedBefore(const QEvent& event) {
        if (event.type() != QEvent::MouseButtonPress) return;
        const QPointF at = static_cast<const QMouseEvent&>(event).globalPosition();
        if (childAt(mapFromGlobal(at).toPoint())) EditorHost::acceptComposed();
    }

    /// Web pages take their clicks and taps themselves. The second one of a double click isn't for what the
    /// first has brought to light, such as a button below the notice that it has closed.
    bool isStray(bool begins, bool ends, QPointF place, const QInputEvent& event) {
        if (ends) return std::exchange(isStray_, false);
        if (!begins) return isStray_;
        const QPointF at = mapFromGlobal(place);
        isStray_ = HostedWidget::webPageWith(childAt(at.toPoint())) &&
                   Display::main().isMeantForWhatHasGone(toPoints(at),
                                                         static_cast<double>(event.timestamp()) / 1000);
        return isStray_;
    }
    bool isStrayClick(const QMouseEvent& event) {
        return isStray(event.type() != QEvent::MouseMove, event.type() == QEvent::MouseButtonRelease,
                       event.globalPosition(), event);
    }

    /// To the editor that lies there by now, or to the client's own views, whose turn it is.
    void passOn(QEvent& click) {
        acceptComposedBefore(click);
        isPassingOn_ = true;
        QCoreApplication::sendEvent(window()->windowHandle(), &click);
        isPassingOn_ = false;
        if (const auto call = std::exchange(passedOn_, nullptr)) call();
    }

    /// On the loop's next turn: a view may run the loop itself, which must not happen inside Qt's event.
    void later(const QInputEvent& event, RunLoop::Call call) {
        if (std::exchange(isPassingOn_, false)) {
            passedOn_ = std::move(call);
            return;
        }
        ++waiting_;
        RunLoop::Call turn = [stage = QPointer(this), call = std::move(call)] {
            if (!stage) return;
            --stage->waiting_;
            call();
        };
        if (keysToCome_.isActive())
            inOrder_.emplace(keys_.timeOf(event), std::move(turn));
        else
            RunLoop::main().post(std::move(turn));
    }

    void touch(UITouchPhase phase, QPointF at, const QInputEvent& event, int finger = 0) {
        const double time = static_cast<double>(event.timestamp()) / 1000;
        later(event, [phase, point = toPoints(at), finger, time] {
            Display::main().touch(phase, point, finger, time);
            // What a field says of its new text comes after the press, which is meant for what was seen: a
            // search may show other rows then. But it must come before the end of a quick click.
            if (phase == UITouchPhase::Began) EditorHost::acceptComposed();
        });
    }

    void fit() {
        const CGSize size = Display::main().size();
        setFixedSize(static_cast<int>(std::lround(size.width * zoom_)),
                     static_cast<int>(std::lround(size.height * zoom_)));
        Display::main().setPixelScale(zoom_ * devicePixelRatioF());
        HostedWidget::setStage(this, zoom_);
        update();
    }

    double zoom_ = 1;
    int waiting_ = 0;   // touches and keys that are put off
    int takenKey_ = 0;  // has answered a box, and may still be down
    QTimer letGo_;      // while it runs, this key may still be held:
    std::unique_ptr<QKeyEvent> released_;
    QElapsedTimer struck_;  // since that key's press
    EarlyKeys early_{[this] { return hasCaret(); }, [this](const QKeyEvent& key) { strike(key); }};
    bool isStray_ = false;  // the button or finger that is down
    bool isPassingOn_ = false;
    RunLoop::Call passedOn_;
    AskedKeys keys_;
    int keyPauses_ = 0;
    QTimer keysToCome_;                              // while it runs, all input waits here:
    std::multimap<quint64, RunLoop::Call> inOrder_;  // by the time at which the user made it
};

}  // namespace

class DeviceWindow::Widget : public QMainWindow {
  public:
    Widget() {
        stage_ = new Stage;
        setCentralWidget(stage_);
        layout()->setSizeConstraint(QLayout::SetFixedSize);
        const auto text = [](const char* key) { return QString::fromStdString(NSLocalizedString(key)); };
        QMenu* const device = menuBar()->addMenu(text("device.menu"));
        device->addAction(text("device.turnLeft"), QKeySequence("Ctrl+Left"), this, [this] { turn(-1); });
        device->addAction(text("device.turnRight"), QKeySequence("Ctrl+Right"), this, [this] { turn(1); });
        device->addAction(text("device.shake"), QKeySequence("Ctrl+Shift+S"), this, [this] {
            if (onShake) onShake();
        });
        QMenu* const zoom = menuBar()->addMenu(text("device.zoom"));
        for (const int percent : zooms) {
            QAction* const item = zoom->addAction(QString("%1 %").arg(percent), this,
                                                  [this, percent] { setZoom(percent / 100.0); });
            item->setCheckable(true);
            item->setData(percent);
            zoomItems_->addAction(item);
        }
        for (const QMenu* const menu : {device, zoom})
            connect(menu, &QMenu::aboutToHide, this,
                    [this] { QTimer::singleShot(0, this, [this] { leaveMenuBar(); }); });
        setZoom(1);
        TouchDispatcher::longestDoubleClick = doubleClickTime();
        followDesktopScale([widget = QPointer(this)] {
            if (widget) widget->takeScale();
        });
        // Of the windows in which web pages let the user choose a file or a colour.
        auto* const texts = new QTranslator(this);
        const QLocale language(QString::fromStdString(DeviceRecord::current().locale()));
        if (texts->load(language, "qtbase", "_", QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
            QCoreApplication::installTranslator(texts);
        QCoreApplication::installTranslator(new QtsOwnTexts(this));
        followMachineSleep([widget = QPointer(this)](bool sleeps) {
            if (!widget) return;
            widget->machineSleeps_ = sleeps;
            widget->followSight();
        });
    }

    /// A menu that Escape has closed leaves the keys to its bar, and what is typed on would be lost there.
    void leaveMenuBar() {
        const QAction* const next = menuBar()->activeAction();
        if (!menuBar()->hasFocus() || (next && next->menu()->isVisible())) return;
        QKeyEvent escape(QEvent::KeyPress, Qt::Key_Escape, Qt::NoModifier);
        QCoreApplication::sendEvent(menuBar(), &escape);
    }

    /// What is chosen larger than the desktop stays so; all else shrinks while a turn needs it.
    void setZoom(double zoom) {
        const bool mayOverlap = !fits(zoom);
        stage_->onTurned = [this, zoom, mayOverlap] {
            showZoom(mayOverlap || fits(zoom) ? zoom : largestFitting());
        };
        showZoom(zoom);
    }

    void showZoom(double zoom) {
        stage_->setZoom(zoom);
        for (QAction* item : zoomItems_->actions())
            item->setChecked(item->data().toInt() == std::lround(zoom * 100));
    }

    /// The largest zoom that the desktop has room for, as the device is held.
    void fitZoom() { setZoom(largestFitting()); }

    std::function<void()> onShake, onClose;

  protected:
    /// Nobody has the keyboard, and no box wants the key: the stage has asked.
    bool focusNextPrevChild(bool forward) override {
        const HostedWidget* const page = HostedWidget::webPageWith(focusWidget());
        const std::weak_ptr<UIView> left = page ? page->view().weak_from_this() : std::weak_ptr<UIView>();
        RunLoop::main().post([widget = QPointer(this), left, forward] {
            if (EditorHost::goOnFrom(left.lock(), forward)) return;
            if (!EditorHost::pressKey(forward ? "Tab" : "Backtab") && widget)
                widget->QMainWindow::focusNextPrevChild(forward);
        });
        return true;
    }
    void closeEvent(QCloseEvent* event) override {
        event->accept();
        hide();  // what is left to do needs nobody to watch
        if (onClose) onClose();
    }
    void changeEvent(QEvent* event) override {
        QMainWindow::changeEvent(event);
        if (event->type() == QEvent::WindowStateChange) followSight();
    }

  private:
    /// After a change of the desktop's scale everything keeps its pixels until it is told its size again.
    void takeScale() {
        for (QWidget* const page : stage_->findChildren<QWidget*>(Qt::FindDirectChildrenOnly))
            page->resize(page->width(), page->height() + 1);  // the stage gives it back the right one
        stage_->onTurned();
        layout()->activate();
        if (QWindow* const window = windowHandle()) window->resize(size());
        if (QBackingStore* const picture = backingStore()) picture->resize(size());
        update();
    }

    /// A client that is minimised is in the background, and so is that of a machine that sleeps: whoever
    /// wakes it may be somebody else.
    void followSight() {
        RunLoop::main().post([isAside = isMinimized() || machineSleeps_] {
            UIApplication& application = UIApplication::sharedApplication();
            isAside ? application.enterBackground() : application.enterForeground();
        });
    }

    double largestFitting() const {
        int fitting = zooms[0];
        for (const int percent : zooms)
            if (fits(percent / 100.0)) fitting = percent;
        return fitting / 100.0;
    }
    bool fits(double zoom) const {
        const QSize desktop = screen()->availableSize() * mostOfTheDesktop;
        const CGSize device = Display::main().size();
        return device.width * zoom <= desktop.width() && device.height * zoom <= desktop.height();
    }

    bool machineSleeps_ = false;
    Stage* stage_;
    QActionGroup* const zoomItems_ = new QActionGroup(this);

    /// A quarter to the right (1) or to the left (-1).
    void turn(int quarter) {
        static const UIDeviceOrientation clockwise[] = {
            UIDeviceOrientationPortrait, UIDeviceOrientationLandscapeRight,
            UIDeviceOrientationPortraitUpsideDown, UIDeviceOrientationLandscapeLeft};
        int place = 0;
        for (int i = 0; i < 4; ++i)
            if (clockwise[i] == UIDevice::currentDevice().orientation()) place = i;
        Display::main().setOrientation(clockwise[(place + quarter + 4) % 4]);
    }
};

DeviceWindow::DeviceWindow(const std::string& title) {
    QtLoopHost::install();
    widget_ = std::make_unique<Widget>();
    setTitle(title);
}

DeviceWindow::~DeviceWindow() = default;

void DeviceWindow::show() {
    const bool isCalledBack = widget_->isVisible();
    widget_->setWindowState(widget_->windowState() & ~Qt::WindowMinimized);
    widget_->show();
    widget_->raise();
    widget_->activateWindow();
    if (!isCalledBack) return;
    // Where another window was used last, many desktops only mark this one. The mark tells it the present
    // time, with which it may ask again. By then Qt takes it for the active one, so that can't be asked.
    RunLoop::main().callAfter(0.2, [widget = QPointer(widget_.get()), asked = Moment()] {
        if (widget && asked.ago() < 1) widget->activateWindow();
    });
}
void DeviceWindow::setTitle(const std::string& title) {
    widget_->setWindowTitle(QString::fromStdString(title));
}
void DeviceWindow::setIcon(const std::string& file) {
    widget_->setWindowIcon(QIcon(QString::fromStdString(file)));
}
void DeviceWindow::setZoom(double zoom) {
    widget_->setZoom(zoom);
}
void DeviceWindow::fitZoom() {
    widget_->fitZoom();
}
void DeviceWindow::setOnShake(std::function<void()> shake) {
    widget_->onShake = std::move(shake);
}
void DeviceWindow::setOnClose(std::function<void()> close) {
    widget_->onClose = std::move(close);
}
