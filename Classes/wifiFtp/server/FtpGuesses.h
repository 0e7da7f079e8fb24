// Wrong passwords, by the address that they came from. Each makes that address wait longer for the next
// answer, however many connections it has.
#pragma once

#include <map>
#include <mutex>
#include <string>

class FtpGuesses {
  public:
    /// Seconds until this try may be answered; it counts as wrong until `wasRight`.
    double waitFor(const std::string& address);
    void wasRight(const std::string& address);
    /// How many the address has had.
    int countOf(const std::string& address) const;

  private:
    struct Tries {
        int count = 0;
        double next = 0;  // when the next one is answered
    };
    mutable std::mutex mutex_;
    std::map<std::string, Tries> tries_;
};
