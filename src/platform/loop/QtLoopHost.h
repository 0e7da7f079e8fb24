// Ties the run loop to Qt's event loop: Qt drives the client's calls in the window version, and a headless
// client still serves its editors and web views.
#pragma once

#include <memory>

#include "platform/loop/RunLoop.h"

class QtLoopHost : public RunLoop::Host {
  public:
    /// Makes the Qt application when there is none yet. One for the life of the process.
    static QtLoopHost& install();
    ~QtLoopHost() override;

    /// Runs Qt's event loop until quit() and answers the exit status.
    int exec();
    void quit(int status = 0);

    /// Serves the window system while the condition holds, at most so long. No call of the run loop and no
    /// touch comes between, so a script that waits here finds its page as it left it.
    void serveWhile(const std::function<bool()>& condition, NSTimeInterval atMost);

    /// Called when the desktop ends the session, or somebody this program, and when the screen has gone. A
    /// second time ends it at once.
    void setOnAskedToEnd(std::function<void()> end);

    void wakeAfter(NSTimeInterval seconds) override;
    void handleEvents() override;

  private:
    QtLoopHost();
    struct Private;
    std::unique_ptr<Private> d_;
};
