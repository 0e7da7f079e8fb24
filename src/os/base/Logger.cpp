#include "os/base/Logger.h"

#include <sys/stat.h>

#include <cmath>
#include <cstdarg>
#include <ctime>

#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/xml/DomParser.h"
#include "platform/device/NSURL.h"
#include "platform/loop/NSDate.h"

namespace {

constexpr long LargestFile = 5 << 20;  // bytes
const char* const levelNames[] = {"TRACE", "DEBUG", "INFO", "WARN", "ERROR"};

bool isTrue(const JRef<String*>& text) {
    return text && text->equalsIgnoreCase("true");
}

std::string formatted(const char* format, va_list arguments) {
    va_list again;
    va_copy(again, arguments);
    const int length = vsnprintf(nullptr, 0, format, again);
    va_end(again);
    std::string text(static_cast<size_t>(std::max(length, 0)), '\0');
    vsnprintf(text.data(), text.size() + 1, format, arguments);
    return text;
}

/// "2013-05-06 08:07:06:123"
std::string presentTime() {
    const double now = NSDate::date().timeIntervalSince1970();
    const auto seconds = static_cast<time_t>(std::floor(now));
    std::tm fields{};
    localtime_r(&seconds, &fields);
    char text[64];
    const size_t length = strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", &fields);
    snprintf(text + length, sizeof text - length, ":%03d", static_cast<int>((now - std::floor(now)) * 1000));
    return text;
}

/// The file as developers know it, without the folders of the machine that built it.
const char* inSources(const char* file) {
    for (const char* folder : {"/src/", "/Classes/"}) {
        if (const char* found = strstr(file, folder)) return found + 1;
    }
    return file;
}

}  // namespace

Logger& Logger::object() {
    static Logger* const logger = new Logger;  // outlives every other object: they log while they end
    return *logger;
}

void Logger::InitLogger(const std::string& configPath) {
    object().load(configPath);
}

Logger& Logger::GetInstance() {
    Logger& logger = object();
    if (!logger.isLoaded_) logger.load("/data/sys/logconfig.xhtml");
    return logger;
}

void Logger::load(const std::string& configPath) {
    isLoaded_ = true;  // what the reading of the configuration logs must not start it again
    Settings settings;
    std::swap(settings_, settings);
    if (!getProperties(configPath)) {
        settings_.filePath = Utils::getSysFilePath("log.log")->str();
        settings_.show = settings_.write = settings_.print = true;
    }
    const std::lock_guard lock(writing_);
    if (file_) fclose(file_);
    file_ = nullptr;
    getLogFile();
}

bool Logger::getProperties(const std::string& configPath) {
    const JRef<String*> text = Utils::readTxtFile(newString(Utils::rootPath() + configPath));
    const JRef<DomElement*> root = isEmpty(text) ? JRef<DomElement*>() : DomParser::parseXmlText(text);
    if (!root) return false;
    Settings settings;
    settings.show = isTrue(root->getAttribute("isshow"));

    const auto read = [](const JRef<DomElement*>& parent, const char* name, auto&& store) {
        if (const JRef<DomElement*> item = parent->selectChildNode(name)) store(item->getText());
    };
    if (const JRef<DomElement*> show = root->selectChildNode("show")) {
        read(show, "showdatetime", [&](const JRef<String*>& value) { settings.showTime = isTrue(value); });
        read(show, "showfilepath", [&](const JRef<String*>& value) { settings.showFile = isTrue(value); });
        read(show, "showlineno", [&](const JRef<String*>& value) { settings.showLine = isTrue(value); });
    }
    if (const JRef<DomElement*> print = root->selectChildNode("print")) {
        settings.print = isTrue(print->getAttribute("isprint"));
        read(print, "level",
             [&](const JRef<String*>& value) { settings.printLevel = getLevelTagIdByName(value); });
    }
    if (const JRef<DomElement*> write = root->selectChildNode("write")) {
        settings.write = isTrue(write->getAttribute("iswrite"));
        read(write, "level",
             [&](const JRef<String*>& value) { settings.writeLevel = getLevelTagIdByName(value); });
        read(write, "logfilepath",
             [&](const JRef<String*>& value) { settings.filePath = Utils::getSysFilePath(value)->str(); });
    }
    settings_ = settings;
    return true;
}

int Logger::getLevelTagIdByName(const JRef<String*>& name) {
    for (int level = LogTrace; level < LogError; ++level) {
        if (name && name->equalsIgnoreCase(levelNames[level])) return level;
    }
    return LogError;
}

FILE* Logger::getLogFile() {
    struct stat state {};
    const bool hasGone = file_ && fstat(fileno(file_), &state) == 0 && state.st_nlink == 0;
    if (hasGone) fclose(std::exchange(file_, nullptr));  // an author clears the log so
    if (!file_) {
        const std::string path = Utils::allowedPath(settings_.filePath, true);
        if (!path.empty()) file_ = fopen(path.c_str(), "ab");
    }
    return file_;
}

void Logger::checkShowItem(int level, const char*, const char*, const char* file, int line,
                           const char* function, ByteStream& into) const {
    into.append("\n[");
    if (level >= LogTrace && level <= LogError) into.append(levelNames[level]);
    into.append("]");
    if (settings_.showTime) into.append(presentTime());
    if (settings_.showFile) into.append(" ").append(inSources(file)).append(" ");
    if (settings_.showLine) into.append(" [NO.").append(line).append("] ");
    into.append(" [").append(function).append("] ");
}

void Logger::DoLog(int level, const char* date, const char* time, const char* file, int line,
                   const char* function, const char* format, ...) {
    const bool prints = settings_.print && level >= settings_.printLevel;
    const bool writes = settings_.write && level >= settings_.writeLevel;
    if (!settings_.show || !format || !(prints || writes)) return;
    ByteStream entry;
    checkShowItem(level, date, time, file, line, function, entry);
    va_list arguments;
    va_start(arguments, format);
    entry.append(NSURL::withoutLogins(formatted(format, arguments)));
    va_end(arguments);

    const std::lock_guard lock(writing_);
    // Not on the standard output: that one may carry the answers of the headless client.
    if (prints) fputs(entry.c_str(), stderr);
    if (writes && getLogFile()) {
        fputs(entry.c_str(), file_);
        fflush(file_);
        if (ftell(file_) <= LargestFile) return;
        // Two files take turns, so that the log doesn't fill the disk.
        fclose(std::exchange(file_, nullptr));
        const std::string path = Utils::allowedPath(settings_.filePath, true);
        rename(path.c_str(), (path + ".old").c_str());
    }
}
