#include "platform/services/SingleInstance.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <QFile>
#include <QLocalServer>
#include <QLocalSocket>
#include <QProcess>
#include <cerrno>
#include <filesystem>
#include <regex>
#include <sstream>
#include <tuple>

#include "platform/device/NSFileManager.h"
#include "platform/loop/Moment.h"
#include "platform/services/SocketPath.h"

namespace {

constexpr int longestAddress = 128 * 1024;  // a program can be started with no longer one
constexpr int answerTime = 3000;            // milliseconds
constexpr double startingTime = 5;          // seconds
constexpr double leavingTime = 60;          // in which a slow disk takes the last writes

/// The screen of this session, ":0" also for ":0.1"; empty when none is known.
std::string ownScreen() {
    const char* const name = std::getenv("DISPLAY");
    const std::string screen = name ? name : "";
    return screen.substr(0, screen.find('.', screen.rfind(':') + 1));
}

/// As the desktop reads commands. Quotes only where they are needed: xdg-open takes them for a part of the
/// name.
std::string quoted(const std::string& path) {
    if (path.find_first_of(" \t\"'\\<>~|&;$*?#()`%") == std::string::npos) return path;
    std::string result = "\"";
    for (const char c : path) {
        if (c == '"' || c == '`' || c == '$') result += "\\\\";
        if (c == '\\') result += "\\\\\\";
        if (c == '%') result += '%';
        result += c;
    }
    return result + "\"";
}

/// The entry that is installed for all users, or nothing.
std::string installedEntry(const std::string& name, const std::string& ownFolder) {
    const char* shared = std::getenv("XDG_DATA_DIRS");
    std::istringstream folders(shared && *shared ? shared : "/usr/local/share:/usr/share");
    for (std::string folder; std::getline(folders, folder, ':');) {
        folder += "/applications";
        std::error_code error;
        const NSData entry = NSFileManager::readFile(folder + "/" + name);
        if (entry && !std::filesystem::equivalent(folder, ownFolder, error)) return std::string(entry.view());
    }
    return {};
}

bool hasHandler(const std::string& scheme) {
    const char* config = std::getenv("XDG_CONFIG_HOME");
    const char* home = std::getenv("HOME");
    const std::string folder = config && *config ? config : std::string(home ? home : "") + "/.config";
    return NSFileManager::readFile(folder + "/mimeapps.list")
               .view()
               .find("x-scheme-handler/" + scheme + "=") != std::string_view::npos;
}

}  // namespace

struct SingleInstance::Private {
    int lock = -1;
    bool isFirst = false;
    QString socket;
    QLocalSocket first;  // to the client that holds the folder
    QLocalServer server;
    std::function<void(const std::string&)> start;

    bool reachesFirst() {
        if (first.state() == QLocalSocket::UnconnectedState) first.connectToServer(socket);
        return first.waitForConnected(answerTime);
    }

    /// Some drives know no locks. There another client is known by its answer only.
    bool takesFolder() {
        if (lock < 0 || flock(lock, LOCK_EX | LOCK_NB) == 0) return true;
        return errno != EWOULDBLOCK && !reachesFirst();
    }

    void hear(QLocalSocket* caller) {
        QObject::connect(caller, &QLocalSocket::disconnected, &server, [this, caller] {
            const std::string address = caller->read(longestAddress).toStdString();
            caller->deleteLater();
            if (start) start(address);
        });
    }
};

SingleInstance::SingleInstance(const std::string& folder) : d_(std::make_unique<Private>()) {
    NSFileManager::createFolder(folder);
    d_->lock = open((folder + "/.client").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    d_->socket = QString::fromStdString(socketPath(folder, ".calls"));
    // One that is leaving has taken its socket away, and soon gives the folder free. A socket that is there
    // and answers nobody is that of a client on another machine, or of one that only starts.
    for (const Moment start; !(d_->isFirst = d_->takesFolder());) {
        const double patience = QFile::exists(d_->socket) ? startingTime : leavingTime;
        if (d_->reachesFirst() || start.ago() > patience) return;
        usleep(50'000);
    }
    const std::string screen = ownScreen();
    if (ftruncate(d_->lock, 0) == 0) std::ignore = pwrite(d_->lock, screen.data(), screen.size(), 0);
    QLocalServer::removeServer(d_->socket);  // what a crashed client left
    d_->server.setSocketOptions(QLocalServer::UserAccessOption);
    QObject::connect(&d_->server, &QLocalServer::newConnection, [this] {
        while (QLocalSocket* caller = d_->server.nextPendingConnection()) d_->hear(caller);
    });
    d_->server.listen(d_->socket);
}

SingleInstance::~SingleInstance() {
    d_->server.close();
    if (d_->lock >= 0) close(d_->lock);
}

bool SingleInstance::isFirst() const {
    return d_->isFirst;
}

bool SingleInstance::isFirstElsewhere() const {
    char screen[256];
    const ssize_t length = pread(d_->lock, screen, sizeof screen, 0);
    const std::string own = ownScreen();
    return length > 0 && !own.empty() && own != std::string_view(screen, static_cast<size_t>(length));
}

bool SingleInstance::tellFirst(const std::string& address) {
    QLocalSocket& first = d_->first;
    if (!d_->reachesFirst()) return false;
    first.write(address.data(), static_cast<qint64>(address.size()));
    while (first.bytesToWrite() > 0)
        if (!first.waitForBytesWritten(answerTime)) return false;
    first.close();
    return true;
}

void SingleInstance::stopListening() {
    // Where there are no locks only its answer tells of this client.
    if (flock(d_->lock, LOCK_EX | LOCK_NB) == 0) d_->server.close();
}

void SingleInstance::setOnStart(std::function<void(const std::string&)> start) {
    d_->start = std::move(start);
}

void SingleInstance::handleScheme(const std::string& scheme, const std::string& title,
                                  const std::string& icon, const std::vector<std::string>& options) {
    std::error_code error;
    const std::string program = std::filesystem::read_symlink("/proc/self/exe", error);
    const char* data = std::getenv("XDG_DATA_HOME");
    const char* home = std::getenv("HOME");
    if (error || (!home && !data)) return;
    const std::string folder = (data && *data ? data : std::string(home) + "/.local/share") + "/applications";
    const std::string name = "kestclient.desktop", file = folder + "/" + name;
    const auto openAddresses = [&] {
        QProcess::startDetached("xdg-mime", {"default", QString::fromStdString(name),
                                             "x-scheme-handler/" + QString::fromStdString(scheme)});
    };
    const std::string before(NSFileManager::readFile(file).view()), installed = installedEntry(name, folder);
    // A command as the client itself writes it; any other is somebody's own. Its groups are the program's
    // path, if that has no quotes, and the options.
    static const std::regex plain(R"(\nExec=(?:kestclient|(/\S*/kestclient)|"[^"]*/kestclient"))"
                                  R"(((?: --(?:bundle|album|device|shell|lang) (?:"[^"]*"|\S+))*) %u\n)");
    std::smatch own, shared;
    const bool isEdited = !std::regex_search(before, own, plain) && !before.empty();
    std::string wanted = options.empty() ? own.str(2) : "";
    for (const std::string& option : options) wanted += " " + quoted(option);
    // An entry of the user's hides the installed one, and whatever is written there later.
    const bool needsOne = installed.empty() ||
                          (std::regex_search(installed, shared, plain) && shared.length(2) == 0 &&
                           !(wanted.empty() && std::filesystem::equivalent(shared.str(1), program, error)));
    if (isEdited || !needsOne) {
        if (!isEdited) NSFileManager::removeItem(file);
        if (!hasHandler(scheme)) openAddresses();
        return;
    }
    const std::string entry = "[Desktop Entry]\nType=Application\nName=" + title + "\nIcon=" + icon +
                              "\nCategories=Office;\nExec=" + quoted(program) + wanted +
                              " %u\nMimeType=x-scheme-handler/" + scheme + ";\n";
    if (before == entry) return;
    NSFileManager::createFolder(folder);
    if (NSFileManager::writeFile(file, entry)) openAddresses();
}
