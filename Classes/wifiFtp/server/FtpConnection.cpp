#include "Classes/wifiFtp/server/FtpConnection.h"

#include <algorithm>
#include <charconv>
#include <vector>

#include "os/crypto/Sha256.h"
#include "platform/base/Unicode.h"
#include "platform/device/NSString.h"
#include "platform/loop/RunLoop.h"

namespace {

constexpr size_t LongestLine = 8192;
constexpr char BadArguments[] = "501 Syntax error in parameters or arguments.";
constexpr char NoPort[] = "425 Can't open data connection.";

/// The number in one field of a list, when it is at most so large; else -1.
int field(std::string_view list, char separator, int index, int largest) {
    for (; index > 0; --index) {
        const size_t end = list.find(separator);
        if (end == list.npos) return -1;
        list.remove_prefix(end + 1);
    }
    int number = -1;
    std::from_chars(list.data(), list.data() + list.size(), number);
    return number > largest ? -1 : number;
}

/// A port that is written as two bytes, from this field on; 0 when it isn't.
int portAt(std::string_view list, int index) {
    const int high = field(list, ',', index, 255), low = field(list, ',', index + 1, 255);
    return high < 0 || low < 0 ? 0 : high * 256 + low;
}

/// Whether one of these lines is ABOR. Many clients send bytes of Telnet's before it, none of which is ASCII.
bool saysAbort(std::string lines) {
    std::erase_if(lines, [](char c) { return c == '\r' || c & 0x80; });
    return ("\n" + NSString::lowercase(lines)).find("\nabor\n") != lines.npos;
}

}  // namespace

struct FtpConnection::Handler {
    enum Needs { Nothing = 0, Login = 1, Argument = 2, Both = 3 };
    const char* name;
    Needs needs;
    Reply (FtpConnection::*method)(Text);
    const char* fixedReply = nullptr;  // in place of a method
};

const FtpConnection::Handler* FtpConnection::handlerNamed(Text name) {
    using enum Handler::Needs;
    using C = FtpConnection;
    static constexpr Handler handlers[] = {
        {"doUser:", Argument, &C::doUser},
        {"doPass:", Nothing, &C::doPass},
        {"doQuit:", Nothing, &C::doQuit},
        {"doStat:", Login, nullptr, "211-localhost FTP server status:\r\n211 End of Status"},
        {"doFeat:", Login, nullptr, "211-Features supported\r\n UTF8\r\n211 End"},
        {"doNoop:", Login, nullptr, "200 NOOP command successful."},
        {"doSyst:", Login, nullptr, "215 UNIX Type: L8 Version: Marlix 20080912"},
        {"doOpts:", Both, &C::doOpts},
        {"doType:", Both, &C::doType},
        {"doPasv:", Login, &C::doPasv},
        {"doEpsv:", Login, &C::doEpsv},
        {"doPort:", Both, &C::doPort},
        {"doLprt:", Both, &C::doLprt},
        {"doEprt:", Both, &C::doEprt},
        {"doList:", Login, &C::doList},
        {"doNlst:", Login, &C::doList},
        {"doRetr:", Both, &C::doRetr},
        {"doStor:", Both, &C::doStor},
        {"doMlst:", Both, &C::doMlst},
        {"doPwd:", Login, &C::doPwd},
        {"doCwd:", Both, &C::doCwd},
        {"doCdUp:", Login, &C::doCdUp},
        {"doDele:", Both, &C::doDele},
        {"doMkdir:", Both, &C::doMkdir},
        {"doRnfr:", Both, &C::doRnfr},
        {"doRnto:", Both, &C::doRnto},
        {"doSize:", Both, &C::doSize},
    };
    const auto found = std::ranges::find(handlers, name, &Handler::name);
    return found == std::end(handlers) ? nullptr : found;
}

void FtpConnection::run() {
    send("220 Marlix server ready.");
    while (!hasQuit_) {
        const auto line = readLine();
        if (!line) break;
        if (const Reply reply = answer(*line); !reply.empty()) send(reply);
    }
}

void FtpConnection::send(Text reply) {
    if (!connectionSocket_.write(asClientWrites(reply) + "\r\n", site_.patience.data)) hasQuit_ = true;
}

/// None ends the session. The time is for the whole line, however slowly it drips in.
std::optional<std::string> FtpConnection::readLine() {
    const double deadline = RunLoop::machineTime() + site_.patience.command;
    size_t end;
    while ((end = received_.find('\n')) == received_.npos) {
        if (received_.size() > LongestLine) {
            send("421 Line too long.");
            return {};
        }
        char block[2048];
        const long count =
            connectionSocket_.read(block, sizeof block, std::max(0.0, deadline - RunLoop::machineTime()));
        if (count < 0) send("421 Timeout.");
        if (count <= 0) return {};
        received_.append(block, static_cast<size_t>(count));
    }
    std::string line = received_.substr(0, end);
    received_.erase(0, end + 1);
    line.erase(line.find_last_not_of('\r') + 1);
    return line.erase(0, line.find_first_not_of('\r'));
}

/// A client that UTF-8 wasn't agreed with writes names in its system's encoding.
std::string FtpConnection::inUtf8(Text argument) {
    const bool isUtf8 = isValidUtf8(argument);
    writesGbk_ = writesGbk_ || (!isUtf8 && !looksWestern(argument));
    if (isUtf8 && writesGbk_ && hasOnlyShortLetters(argument))  // as "图片" does
        return NSString::decode(argument, "gb18030").value_or(argument);
    return NSString::decode(argument);
}

/// Read as GBK, half of the Chinese names in UTF-8 lose a letter, and the client couldn't open them.
std::string FtpConnection::asClientWrites(Text text) const {
    return writesGbk_ ? NSString::encode(text, "gb18030").value_or(text) : text;
}

FtpConnection::Reply FtpConnection::answer(Text line) {
    const size_t blank = line.find(' ');
    const std::string word = line.substr(0, blank);
    if (!isValidUtf8(word) || line.find_first_of(std::string_view("\r\0", 2)) != line.npos)
        return BadArguments;
    const std::string argument = blank == line.npos ? "" : inUtf8(line.substr(blank + 1));
    if (word.empty()) return {};

    const auto command = site_.commands.find(NSString::lowercase(word));
    const Handler* handler = command == site_.commands.end() ? nullptr : handlerNamed(command->second);
    // Any web page can make a browser post here, and the lines of its body must not pass for commands.
    if (!handler && argument.ends_with(" HTTP/1.1")) hasQuit_ = true;
    if (!site_.isAnonymous && !isLoggedIn_ && (!handler || handler->needs & Handler::Login))
        return "530 Please login with USER and PASS.";
    if (!handler) return "500 '" + word + "': command not understood.";
    if (handler->needs & Handler::Argument && argument.empty()) return BadArguments;
    return handler->method ? (this->*handler->method)(argument) : handler->fixedReply;
}

// ---- The session

FtpConnection::Reply FtpConnection::doUser(Text name) {
    currentUser_ = name;
    isLoggedIn_ = false;
    if (site_.isAnonymous || name == site_.userName) return "331 Password required for " + name + ".";
    return "332 User name required " + name;
}

FtpConnection::Reply FtpConnection::doPass(Text password) {
    const std::string user = currentUser_.value_or(""), address = connectionSocket_.peerAddress();
    if (!site_.isAnonymous && site_.stop.isRaised(site_.guesses.waitFor(address))) return {};
    // By digests, so that the time of the answer tells nothing of the password.
    isLoggedIn_ = site_.isAnonymous || (!site_.password.empty() && currentUser_ == site_.userName &&
                                        sha256(password) == sha256(site_.password));
    if (isLoggedIn_)
        site_.guesses.wasRight(address);
    else
        site_.didRefuseLogin(address, site_.guesses.countOf(address));
    return isLoggedIn_ ? "230 User " + user + " logged in." : "530 User " + user + " cannot log in.";
}

FtpConnection::Reply FtpConnection::doQuit(Text) {
    hasQuit_ = true;
    return "221- Data traffic for this session was 0 bytes in 0 files\r\n"
           "221 Thank you for using the FTP service on localhost.";
}

FtpConnection::Reply FtpConnection::doOpts(Text option) {
    return (option == "utf8" ? "200 okay '" : "502 Unknown command '") + option + "'";
}

/// Every transfer is binary.
FtpConnection::Reply FtpConnection::doType(Text type) {
    return "200 Type set to  " + type + ".";
}

// ---- Data channels

FtpConnection::Reply FtpConnection::doPasv(Text) {
    std::string address = connectionSocket_.localAddress();
    if (address.find(':') != address.npos) return "522 Network protocol not supported, use EPSV.";
    const int port = dataConnection_.emplace(connectionSocket_, site_).listen();
    if (port == 0) return NoPort;
    std::ranges::replace(address, '.', ',');
    return "227 Entering Passive Mode (" + address + "," + std::to_string(port / 256) + "," +
           std::to_string(port % 256) + ")";
}

FtpConnection::Reply FtpConnection::doEpsv(Text) {
    const int port = dataConnection_.emplace(connectionSocket_, site_).listen();
    return port == 0 ? NoPort : "229 Entering Extended Passive Mode (|||" + std::to_string(port) + "|)";
}

/// Whatever address the client has named: the server is nobody's way to a third machine.
FtpConnection::Reply FtpConnection::callBackAt(int port, Text reply) {
    if (port <= 0) return BadArguments;
    dataConnection_.emplace(connectionSocket_, site_).setPeerPort(port);
    return reply;
}

FtpConnection::Reply FtpConnection::doPort(Text place) {
    return callBackAt(portAt(place, 4), "200 PORT command successful.");
}

FtpConnection::Reply FtpConnection::doLprt(Text place) {
    const int addressLength = field(place, ',', 1, 16);
    return callBackAt(addressLength < 0 ? 0 : portAt(place, addressLength + 3),
                      "228 Entering Long Passive Mode \t(af, hal, h1, h2, h3,..., pal, p1, p2...)");
}

FtpConnection::Reply FtpConnection::doEprt(Text place) {
    return callBackAt(field(place, '|', 3, 65535), "200 EPRT command successful.");
}

FtpConnection::Reply FtpConnection::transfer(Text announcement,
                                             const std::function<Reply(FtpDataConnection&)>& carry) {
    if (!dataConnection_) return "425 Use PORT or PASV first.";
    send(announcement);
    const Reply outcome = dataConnection_->open() ? carry(*dataConnection_) : NoPort;
    dataConnection_.reset();
    return outcome;
}

/// On the data channel a client that is killed or cancels looks just like one that has sent all. The control
/// connection tells them apart, at the same moment or nearly.
bool FtpConnection::hasGivenUp() {
    char block[256];
    long count = -1;
    // Read, not only looked at: a look ends at the urgent byte that may stand before ABOR.
    while (received_.size() <= LongestLine &&
           (count = connectionSocket_.peek(block, sizeof block, 0.005)) > 0) {
        count = connectionSocket_.read(block, sizeof block, 0);
        if (count <= 0) return true;
        received_.append(block, static_cast<size_t>(count));
    }
    return (count == 0 && received_.empty()) || saysAbort(received_);
}
