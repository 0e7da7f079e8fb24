// The body of a request as a row of texts and parts of files, read while it is sent: it may be larger than
// the memory, and nothing is copied first.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

class PostBody {
  public:
    PostBody() = default;
    PostBody(const PostBody&) = delete;
    ~PostBody();

    void addText(const std::string& text);
    /// The file is opened now, and may be deleted afterwards. False when it can't be read.
    bool addFile(const std::string& path);
    /// The first bytes are left out: the server has them.
    void skip(int64_t count) { start_ = position_ = count; }

    int64_t length() const { return size_ - start_; }
    /// The next bytes, at most so many; 0 at the end, none when a file has become shorter or fails.
    std::optional<size_t> read(char* to, size_t most);
    void seek(int64_t position) { position_ = start_ + position; }

  private:
    struct Piece {
        std::string text;
        int file = -1;               // a descriptor, in place of the text
        int64_t begin = 0, end = 0;  // its place in the body
    };
    std::vector<Piece> pieces_;
    int64_t size_ = 0, start_ = 0, position_ = 0;
};
