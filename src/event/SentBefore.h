// What has been sent to one place, so that a second tap doesn't send it once more. A tap runs a script, which
// may send several things. Only what the last run has sent can be meant by a second tap: what has been
// changed and changed back since then is news. A timer may send something between two taps: so
// what taps have sent is also looked at alone.
#pragma once

#include <map>
#include <set>
#include <string>
#include <utility>

#include "platform/loop/Moment.h"

class SentBefore {
  public:
    enum Repetition {
        News,              // it is meant, whatever became of the same before
        PerhapsSecondTap,  // if the same is still under way. Also when nothing is known of the place yet
        SecondTap          // of a double tap, however fast the first was answered
    };
    /// Of what is about to be sent by the run with that number, see JScript::runNumber.
    Repetition add(const std::string& what, int run);

    /// By address: under "false" what taps have sent there, under "true" also what timers have.
    using ByAddress = std::map<std::pair<std::string, bool>, SentBefore>;
    static Repetition add(ByAddress& places, const std::string& address, const std::string& what, int run,
                          bool isByTimer);

  private:
    struct Run {
        int number = 0;
        std::set<size_t> things;  // their hashes
        Moment begun;
    };
    Run last_, now_;
};
