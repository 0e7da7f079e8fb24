// The client's diagnostic log: entries with their level, time and place in the source go to the console and
// to a file, as logconfig.xhtml in the storage root says. Secrets, query texts and form values stay out.
#pragma once

#include <cstdio>
#include <string>

#include "os/ByteStream.h"
#include "os/String.h"

enum LogLevel { LogTrace = 0, LogDebug = 1, LogInfo = 2, LogWarn = 3, LogError = 4 };

class Logger {
  public:
    /// Makes the log anew from a configuration file below the storage root.
    static void InitLogger(const std::string& configPath);
    static Logger& GetInstance();

    /// Writes one entry; the build's date and time are accepted for the callers' sake. Any thread.
    void DoLog(int level, const char* date, const char* time, const char* file, int line,
               const char* function, const char* format, ...) __attribute__((format(printf, 8, 9)));
    /// The level of a configuration text; unknown texts are errors.
    static int getLevelTagIdByName(const JRef<String*>& name);
    /// Appends the head of an entry.
    void checkShowItem(int level, const char* date, const char* time, const char* file, int line,
                       const char* function, ByteStream& into) const;
    bool getProperties(const std::string& configPath);
    /// The open log file, or null.
    FILE* getLogFile();

  private:
    explicit Logger(const std::string& configPath);
    ~Logger();

    FILE* file_ = nullptr;
    std::string filePath_;
    bool show_ = true;
    bool showTime_ = true;
    bool showFile_ = false;
    bool showLine_ = false;
    bool showFunction_ = true;  // read, but every entry names its function
    bool write_ = true;
    bool print_ = true;
    int printLevel_ = LogTrace;
    int writeLevel_ = LogTrace;
};

/// One entry with the place that it is written from: KEST_LOG(LogInfo, "Opened %s", name).
#define KEST_LOG(level, ...) \
    Logger::GetInstance().DoLog(level, __DATE__, __TIME__, __FILE__, __LINE__, __func__, __VA_ARGS__)
