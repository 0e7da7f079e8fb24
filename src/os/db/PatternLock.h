// The settings of the pattern lock, and when it has to be asked again. There is one lock for the whole
// client: the one row of PqPasswordTable in system.db3.
#pragma once

#include <optional>
#include <string>

#include "os/base/JRef.h"
#include "os/base/String.h"
#include "platform/loop/Moment.h"

struct PatternLockSettings {
    // A number that can't be read is -1.
    bool isOn = false;
    int timeoutMinutes = -1;  // in the background, after which the lock is asked again
    int tries = -1;
    int fewestDots = -1;  // of a new pattern
    std::string forgetUrl;
    /// The dots as digits 0 to 8; empty while none is set. Nothing that can be drawn while it can't be read.
    std::string pattern;
    std::string logo;
    std::string logoAppId;  // which has set it; empty where an older client has stored it
    std::string prompt;     // the client's own while none was set

    /// Makes the table and its row where they are missing.
    static void prepare();
    /// None without the row. As long as it can't be read, those that were read last: the lock holds also on a
    /// disk that fails, and when an app keeps too many files open.
    static std::optional<PatternLockSettings> read();
    /// One to nine different dots.
    static bool isPattern(const std::string& digits);
};

/// Changes the settings in the name of an app. False, and nothing is changed, for a value out of range and
/// when the row can't be written.
class PatternLockEditor {
  public:
    explicit PatternLockEditor(const JRef<String*>& appId) : appId_(cText(appId)) {}

    bool enable() const;
    /// Forgets the pattern too.
    bool disable() const;
    bool setTimeoutMinutes(int minutes) const;
    bool setTries(int tries) const;
    bool setFewestDots(int dots) const;
    bool setForgetUrl(const std::string& url) const;
    /// It is stored encrypted with a key of this installation. Refuses the first dot alone, which only the
    /// user can choose.
    bool setPattern(const std::string& digits) const;
    /// The same for the lock itself, which must not lose what the user drew when the row has gone meanwhile.
    bool storeDrawnPattern(const std::string& digits) const;
    bool setLogo(const std::string& path) const;
    bool setPrompt(const std::string& text) const;

  private:
    std::string appId_;
};

namespace Utils {

/// Whether the client was in the background for as long as the lock's setting allows. Takes the moment when
/// it went there.
bool ispatterntimeout(const Moment& left);

}  // namespace Utils
