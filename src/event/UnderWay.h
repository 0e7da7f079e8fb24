// What a page has asked for and what hasn't ended yet. It is known by what it is, not by a box that covers
// the screen: two taps on "Send" make one request.
#pragma once

#include <string>

class UnderWay {
  public:
    /// As long as it lives.
    explicit UnderWay(std::string what);
    ~UnderWay();
    UnderWay(const UnderWay&) = delete;

    static bool contains(const std::string& what);

  private:
    const std::string what_;
};
