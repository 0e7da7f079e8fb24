// The client's diagnostic log: entries with their level, time and place in the source go to the console and
// to a file, as logconfig.xhtml in the storage root says. Secrets, query texts and form values stay out.
#pragma once

#include <cstdio>
#include <mutex>
#include <string>

#include "os/base/ByteStream.h"
#include "os/base/String.h"

enum LogLevel { LogTrace = 0, LogDebug = 1, LogInfo = 2, LogWarn = 3, LogError = 4 };

class Logger {
  public:
    /// Sets the log up from a configuration file, a path below the storage root.
    static void InitLogger(const std::string& configPath);
    /// The one log, set up from data/sys/logconfig.xhtml when nobody did yet.
    static Logger& GetInstance();

    /// Writes one entry; the build's date and time are accepted for the callers' sake. Any thread.
    void DoLog(int level, const char* date, const char* time, const char* file, int line,
               const char* function, const char* format, ...) __attribute__((format(printf, 8, 9)));
    /// The level of a configuration text; unknown texts are errors.
    static int getLevelTagIdByName(const JRef<String*>& name);
    /// Appends the head of an entry.
    void checkShowItem(int level, const char* date, const char* time, const char* file, int line,
                       const char* function, ByteStream& into) const;
    /// Reads a configuration; false when there is none.
    bool getProperties(const std::string& configPath);
    /// The open log file, or null.
    FILE* getLogFile();

  private:
    struct Settings {
        std::string filePath;
        bool show = false;
        bool showTime = true;
        bool showFile = false;
        bool showLine = false;
        bool write = false;
        bool print = false;
        int printLevel = LogTrace;
        int writeLevel = LogTrace;
    };

    Logger() = default;
    static Logger& object();
    void load(const std::string& configPath);

    Settings settings_;
    FILE* file_ = nullptr;
    bool isLoaded_ = false;
    std::mutex writing_;
};

/// One entry with the place that it is written from: KEST_LOG(LogInfo, "Opened %s", name).
#define KEST_LOG(level, ...) \
    Logger::GetInstance().DoLog(level, __DATE__, __TIME__, __FILE__, __LINE__, __func__, __VA_ARGS__)
