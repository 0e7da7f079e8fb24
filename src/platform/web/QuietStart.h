// Drops Qt's messages while it lives. The browser's engine tells all its parameters when it starts, and
// complains that nobody has prepared a graphics driver, which it isn't to use. For sources inside
// src/platform/web/ only.
#pragma once

#include <QtGlobal>

class QuietStart {
  public:
    QuietStart() : usual_(qInstallMessageHandler([](auto...) {})) {}
    ~QuietStart() { qInstallMessageHandler(usual_); }
    QuietStart(const QuietStart&) = delete;
    QuietStart& operator=(const QuietStart&) = delete;

  private:
    QtMessageHandler usual_;
};
