#include "platform/services/OtherPrograms.h"

#include <unistd.h>

#include <QDeadlineTimer>
#include <QMimeDatabase>
#include <QProcess>
#include <algorithm>

#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSString.h"
#include "platform/device/UIApplication.h"
#include "platform/dialogs/UIAlertView.h"
#include "platform/loop/RunLoop.h"
#include "platform/screens/UIViewController.h"
#include "platform/services/SchemeHandlers.h"

namespace {

/// The opener may stay for as long as the program runs: a later failure is that program's own business.
constexpr int SearchMilliseconds = 15000;

/// The desktop's own tools: they know which program the user has chosen for what.
class Desktop : public OtherPrograms::Backend {
  public:
    bool handlesScheme(const std::string& scheme) override { return SchemeHandlers::exists(scheme); }
    bool start(const std::string& program, const std::vector<std::string>& arguments) override {
        return run(program, arguments, {});
    }
    bool show(const std::string& path, std::function<void()> failed) override {
        return run("xdg-open", {path}, std::move(failed));
    }
    void ask(const std::string& question, std::function<void(bool)> answer) override {
        const auto clicked = [answer = std::move(answer)](int button) { answer(button == 1); };
        std::make_shared<UIAlertView>("", question, clicked, NSLocalizedString("programs.cancel"),
                                      std::vector{NSLocalizedString("programs.open")})
            ->show();
    }

  private:
    static bool run(const std::string& program, const std::vector<std::string>& arguments,
                    const std::function<void()>& failed) {
        QStringList words;
        for (const std::string& argument : arguments) words << QString::fromStdString(argument);
        // Without an owner and in a session of its own: what shows the file outlives the client. It gets none
        // of the client's files and connections, which would stay open as long.
        auto* const opener = new QProcess;
        opener->setChildProcessModifier([] {
            setsid();
            close_range(STDERR_FILENO + 1, ~0U, CLOSE_RANGE_CLOEXEC);
        });
        opener->setStandardInputFile(QProcess::nullDevice());
        opener->setProcessChannelMode(QProcess::ForwardedChannels);
        const auto ended = [opener, failed, search = QDeadlineTimer(SearchMilliseconds)](int status) {
            opener->deleteLater();
            if (status != 0 && failed && !search.hasExpired()) RunLoop::main().post(failed);
        };
        QObject::connect(opener, &QProcess::finished, opener, ended);
        opener->start(QString::fromStdString(program), words);
        if (opener->waitForStarted()) return true;
        delete opener;
        return false;
    }
};

bool opensAtOnce(const std::string& scheme) {
    return scheme == "http" || scheme == "https" || scheme == "mailto" || scheme == "tel";
}

/// Schemes that the client itself answers to.
bool isOwn(const std::string& scheme) {
    for (const PropertyList& type : NSBundle::mainBundle().infoDictionary()["CFBundleURLTypes"].array())
        for (const PropertyList& own : type["CFBundleURLSchemes"].array())
            if (own.text() == scheme) return true;
    return false;
}

/// What a desktop might run in place of showing it.
bool mayRun(const std::string& path) {
    const QMimeType type = QMimeDatabase().mimeTypeForFile(QString::fromStdString(path));
    if (type.inherits("application/json")) return false;  // data, though its type is derived from scripts
    for (const char* runnable :
         {"application/x-executable", "application/x-desktop", "application/x-sharedlib",
          "application/java-archive", "application/vnd.microsoft.portable-executable",
          "application/x-ms-dos-executable", "application/x-msi"})
        if (type.inherits(runnable)) return true;
    return false;
}

std::string joined(const std::vector<std::string>& addresses) {
    std::string result;
    for (const std::string& address : addresses)
        result +=
            (result.empty() ? "" : ",") + NSString::addPercentEscapes(address, NSString::Utf8, "?&=,;/:+'");
    return result;
}

}  // namespace

OtherPrograms::OtherPrograms() : backend_(std::make_shared<Desktop>()) {}

OtherPrograms& OtherPrograms::shared() {
    static OtherPrograms* programs = new OtherPrograms;
    return *programs;
}

void OtherPrograms::setBackend(std::shared_ptr<Backend> backend) {
    backend_ = backend ? std::move(backend) : std::make_shared<Desktop>();
    opened_.clear();
}

bool OtherPrograms::canOpen(const NSURL& url) {
    const std::string scheme = url.scheme();
    if (scheme.empty() || url.isFileURL()) return false;
    return isOwn(scheme) || backend_->handlesScheme(scheme);
}

bool OtherPrograms::open(const NSURL& asked) {
    if (asked.isFileURL()) return openFile(asked.path());
    if (!canOpen(asked)) return false;
    // Not every desktop finds the program of a scheme with capitals.
    const std::string scheme = asked.scheme(),
                      address = scheme + asked.absoluteString().substr(scheme.size());
    const NSURL url = *NSURL::URLWithString(address);
    if (isOwn(scheme)) {
        const auto delegate = UIApplication::sharedApplication().delegate();
        return delegate && delegate->openURL(url, NSBundle::mainBundle().bundleIdentifier());
    }
    if (opensAtOnce(scheme)) return handOver("xdg-open", {address}, address);
    backend_->ask(NSString::format(NSLocalizedString("programs.question"), {NSURL::withoutLogins(address)}),
                  [this, address](bool agreed) {
                      if (agreed) handOver("xdg-open", {address}, address);
                  });
    return true;
}

bool OtherPrograms::openFile(const std::string& path, std::function<void()> failed) {
    if (!path.starts_with('/') || !NSFileManager::fileExistsAtPath(path) || mayRun(path)) return false;
    if (!backend_->show(path, std::move(failed))) return false;
    UIViewController::addSuddenArrival();  // the program comes to the front, and a double tap opens it once
    opened_.push_back(path);
    return true;
}

bool OtherPrograms::composeMail(const MailDraft& mail) {
    if (!backend_->handlesScheme("mailto")) return false;
    std::string address = "mailto:" + joined(mail.to);
    char mark = '?';
    const auto add = [&](const char* name, const std::string& escaped) {
        if (!escaped.empty()) address += std::exchange(mark, '&') + std::string(name) + "=" + escaped;
    };
    add("cc", joined(mail.copies));
    add("bcc", joined(mail.blindCopies));
    add("subject", joined({mail.subject}));
    add("body", joined({mail.text}));
    std::vector<std::string> arguments{"--utf8"};
    for (const std::string& file : mail.files) arguments.insert(arguments.end(), {"--attach", file});
    arguments.push_back(address);
    return handOver("xdg-email", arguments, address);
}

bool OtherPrograms::canSendTexts() const {
    return backend_->sendsTexts();
}

bool OtherPrograms::sendText(const std::vector<std::string>& recipients, const std::string& text) {
    if (!canSendTexts()) return false;
    std::vector<std::string> arguments = recipients;
    arguments.push_back(text);
    return handOver("sms", arguments, "sms:" + joined(recipients));
}

bool OtherPrograms::handOver(const std::string& program, const std::vector<std::string>& arguments,
                             const std::string& what) {
    if (!backend_->start(program, arguments)) return false;
    UIViewController::addSuddenArrival();
    opened_.push_back(what);
    return true;
}

bool RecordingPrograms::handlesScheme(const std::string& scheme) {
    return std::find(schemes.begin(), schemes.end(), scheme) != schemes.end();
}

bool RecordingPrograms::start(const std::string& program, const std::vector<std::string>& arguments) {
    started.push_back({program});
    started.back().insert(started.back().end(), arguments.begin(), arguments.end());
    return true;
}

bool RecordingPrograms::show(const std::string& path, std::function<void()> failed) {
    if (!showsFiles && failed) RunLoop::main().post(std::move(failed));
    return start("xdg-open", {path});
}

void RecordingPrograms::ask(const std::string& question, std::function<void(bool)> answer) {
    questions.push_back(question);
    RunLoop::main().post([answer = std::move(answer), agrees = agrees] { answer(agrees); });
}
