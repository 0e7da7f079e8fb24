#include "platform/services/SchemeHandlers.h"

#include <QProcess>
#include <map>

#include "platform/device/NSString.h"
#include "platform/loop/RunLoop.h"

namespace {

enum class Verdict { Handled, Unhandled, Unanswered };

struct Answer {
    Verdict verdict;
    NSTimeInterval time;
};
std::map<std::string, Answer> known;  // by the scheme in lower case

Verdict ask(const std::string& scheme) {
    QProcess query;
    query.start("xdg-mime", {"query", "default", "x-scheme-handler/" + QString::fromStdString(scheme)});
    if (!query.waitForFinished(5000)) return Verdict::Unanswered;
    if (!query.readAllStandardOutput().trimmed().isEmpty()) return Verdict::Handled;
    const bool wentWell = query.exitStatus() == QProcess::NormalExit && query.exitCode() == 0;
    return wentWell ? Verdict::Unhandled : Verdict::Unanswered;
}

}  // namespace

bool SchemeHandlers::exists(const std::string& scheme) {
    const std::string name = NSString::lowercase(scheme);
    if (const auto last = known.find(name); last != known.end()) {
        if (last->second.verdict == Verdict::Handled) return true;
        // A "no" doesn't last: the user may be installing that program just now.
        if (RunLoop::machineTime() < last->second.time + 2) return false;
    }
    const Verdict verdict = ask(name);
    known[name] = {verdict, RunLoop::machineTime()};
    return verdict == Verdict::Handled;
}

bool SchemeHandlers::isInDoubt(const std::string& scheme) {
    const auto last = known.find(NSString::lowercase(scheme));
    return last != known.end() && last->second.verdict == Verdict::Unanswered;
}
