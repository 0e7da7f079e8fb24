#include "platform/loop/QtLoopHost.h"

#include <fcntl.h>
#include <unistd.h>

#include <QApplication>
#include <QImageReader>
#include <QSocketNotifier>
#include <QThread>
#include <QTimer>
#include <clocale>
#include <cmath>
#include <csignal>
#include <string_view>
#include <utility>

namespace {

/// Without a screen Qt would abort, and advise to install the program anew.
void endWithoutScreen(QtMsgType type, const QMessageLogContext&, const QString&) {
    if (type != QtFatalMsg) return;
    std::fputs("The client can't open its window: no display can be reached.\n", stderr);
    std::_Exit(1);
}

int endingPipe[2];

constexpr unsigned TimeWithoutScreen = 10;  // seconds
std::function<void()> storeAndEnd;
QtMessageHandler usualMessages;
bool isScreenLost = false;  // to look for events would end the program at once

/// When the screen goes before the client, Qt says so and ends the program right behind it.
void hearOfLostScreen(QtMsgType type, const QMessageLogContext& context, const QString& text) {
    usualMessages(type, context, text);
    const bool isOfPage = context.category && std::string_view(context.category) != "default";
    if (isOfPage || !text.contains("connection broke") || !RunLoop::isMainThread()) return;
    isScreenLost = true;
    alarm(TimeWithoutScreen);  // ends a client whose pages come to no end
    storeAndEnd();
}

constexpr int DragWait = 50;  // milliseconds

}  // namespace

struct QtLoopHost::Private {
    std::unique_ptr<QApplication> application;  // only when we made it
    QTimer timer;                               // fires when the run loop's next call is due
    bool holdsCalls = false;
    int usualLevel = 1;

    /// While the mouse drags something out of a web page, Qt runs a loop of its own inside the page's event.
    /// A call could end that page.
    bool isDragging() {
        const int level = QThread::currentThread()->loopLevel();
        if (QGuiApplication::mouseButtons() == Qt::NoButton) usualLevel = level;
        return level > usualLevel;
    }
};

QtLoopHost& QtLoopHost::install() {
    static QtLoopHost* host = new QtLoopHost;
    return *host;
}

QtLoopHost::QtLoopHost() {
    std::unique_ptr<QApplication> application;
    if (!QCoreApplication::instance()) {
        static int argc = 1;
        static char name[] = "kestclient";
        static char* argv[] = {name, nullptr};
        const QtMessageHandler usual = qInstallMessageHandler(endWithoutScreen);
        application = std::make_unique<QApplication>(argc, argv);
        qInstallMessageHandler(usual);
        application->setQuitOnLastWindowClosed(false);
        // It follows the desktop's language in all; but pages, scripts and settings write 0.5 with a point.
        std::setlocale(LC_NUMERIC, "C");
        // Megabytes. Qt's own 128 are too few for large photos and plans.
        QImageReader::setAllocationLimit(512);
        // And for those JPEG files that are held whole while they are read, because they get finer and finer.
        qputenv("JPEGMEM", "700M");
    }
    d_ = std::make_unique<Private>();
    d_->application = std::move(application);
    d_->timer.setSingleShot(true);
    d_->timer.setTimerType(Qt::PreciseTimer);
    QObject::connect(&d_->timer, &QTimer::timeout, [this] {
        if (d_->isDragging()) return d_->timer.start(DragWait);
        if (!d_->holdsCalls && !RunLoop::main().hasManualClock()) RunLoop::main().runTurn();
    });
    RunLoop::main().setHost(this);
    wakeAfter(0);
}

QtLoopHost::~QtLoopHost() {
    RunLoop::main().setHost(nullptr);
}

int QtLoopHost::exec() {
    return QApplication::exec();
}

void QtLoopHost::quit(int status) {
    QApplication::exit(status);
}

void QtLoopHost::serveWhile(const std::function<bool()>& condition, NSTimeInterval atMost) {
    const bool heldBefore = std::exchange(d_->holdsCalls, true);
    QTimer limit;
    limit.setSingleShot(true);
    limit.start(int(atMost * 1000));
    while (!isScreenLost && condition() && limit.isActive())
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents | QEventLoop::WaitForMoreEvents);
    d_->holdsCalls = heldBefore;
    wakeAfter(0);
}

void QtLoopHost::setOnAskedToEnd(std::function<void()> end) {
    storeAndEnd = end;
    usualMessages = qInstallMessageHandler(hearOfLostScreen);
    if (pipe2(endingPipe, O_CLOEXEC | O_NONBLOCK) != 0) return;
    auto* asked = new QSocketNotifier(endingPipe[0], QSocketNotifier::Read, &d_->timer);
    QObject::connect(asked, &QSocketNotifier::activated, [asked, end = std::move(end)] {
        asked->setEnabled(false);
        end();
    });
    for (const int signal : {SIGTERM, SIGINT, SIGHUP}) {
        struct sigaction action {};
        action.sa_flags = SA_RESTART | int(SA_RESETHAND);
        action.sa_handler = [](int) {
            if (write(endingPipe[1], "", 1) < 0) _exit(1);
        };
        sigaction(signal, &action, nullptr);
    }
}

void QtLoopHost::wakeAfter(NSTimeInterval seconds) {
    const auto start = [this, seconds] {
        if (seconds < 0) return d_->timer.stop();
        const int wait = int(std::ceil(std::min(seconds, 86400.0) * 1000));
        if (!d_->timer.isActive() || wait < d_->timer.remainingTime()) d_->timer.start(wait);
    };
    if (RunLoop::isMainThread())
        start();
    else
        QMetaObject::invokeMethod(&d_->timer, start, Qt::QueuedConnection);
}

void QtLoopHost::handleEvents() {
    if (isScreenLost) return;
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    QCoreApplication::processEvents();
}
