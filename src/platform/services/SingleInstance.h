// The client as a program of the desktop: only one works on a user's files, and it opens the addresses that
// are meant for it.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

class SingleInstance {
  public:
    /// Holds the folder as long as it lives, if no other client does; waits for one that is leaving. Needs
    /// the Qt application.
    explicit SingleInstance(const std::string& folder);
    ~SingleInstance();
    SingleInstance(const SingleInstance&) = delete;
    SingleInstance& operator=(const SingleInstance&) = delete;

    bool isFirst() const;
    /// The client that holds the folder is open in another session of the user's, where he doesn't see it.
    bool isFirstElsewhere() const;
    /// Tells the client that holds the folder what this one was started for; false when it doesn't listen.
    bool tellFirst(const std::string& address);
    /// What later starts were for; empty when they only wanted to see the client.
    void setOnStart(std::function<void(const std::string& address)> start);
    /// This client is leaving: who starts now waits, and is the next one.
    void stopListening();

    /// Makes this program the one that the desktop opens such addresses with, unless it is that already. It
    /// is started with these options then, by its icon too; without any, with those of the last time. A
    /// desktop entry with a command that somebody has written is left alone, and so is an installed one with
    /// options.
    static void handleScheme(const std::string& scheme, const std::string& title, const std::string& icon,
                             const std::vector<std::string>& options);

  private:
    struct Private;
    std::unique_ptr<Private> d_;
};
