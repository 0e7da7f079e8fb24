// Bytes that pass between threads and layers without being copied: shared and never changed.
#pragma once

#include <memory>
#include <string>
#include <string_view>

class NSData {
  public:
    /// No data at all (a file that doesn't exist, a failed download); an empty file is not nil.
    NSData() = default;
    explicit NSData(std::string bytes) : bytes_(std::make_shared<const std::string>(std::move(bytes))) {}

    bool isNil() const { return !bytes_; }
    explicit operator bool() const { return !isNil(); }
    size_t length() const { return bytes_ ? bytes_->size() : 0; }
    const char* bytes() const { return bytes_ ? bytes_->data() : ""; }
    std::string_view view() const { return bytes_ ? std::string_view(*bytes_) : std::string_view(); }

  private:
    std::shared_ptr<const std::string> bytes_;
};
