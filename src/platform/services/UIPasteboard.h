// The clipboard that the client shares with the other programs of the machine.
#pragma once

#include <string>

class UIPasteboard {
  public:
    static UIPasteboard& generalPasteboard();

    /// Empty when it holds no text.
    std::string string() const;
    void setString(const std::string& text);

  private:
    std::string ownText_;  // while there is no window system
};
