// What a page has asked for and what hasn't ended yet. It is known by what it is, not by a box that covers
// the screen: two taps on "Send" make one request.
#pragma once

#include <memory>
#include <string>

class UnderWay {
  public:
    /// Whoever holds the result has it under way. None while somebody else does, and none for the second of
    /// two quick taps, however fast the first was answered.
    static std::shared_ptr<UnderWay> begin(const std::string& what);
    ~UnderWay();
    UnderWay(const UnderWay&) = delete;

  private:
    explicit UnderWay(std::string what);
    const std::string what_;
};
