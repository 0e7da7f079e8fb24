#include "platform/net/PostBody.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>

PostBody::~PostBody() {
    for (const Piece& piece : pieces_)
        if (piece.file >= 0) close(piece.file);
}

void PostBody::addText(const std::string& text) {
    pieces_.push_back({text, -1, size_, size_ + int64_t(text.size())});
    size_ = pieces_.back().end;
}

bool PostBody::addFile(const std::string& path) {
    const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK);
    if (file < 0) return false;
    struct stat facts;
    if (fstat(file, &facts) != 0 || !S_ISREG(facts.st_mode)) {
        close(file);
        return false;
    }
    pieces_.push_back({{}, file, size_, size_ + facts.st_size});
    size_ = pieces_.back().end;
    return true;
}

std::optional<size_t> PostBody::read(char* to, size_t most) {
    const auto piece = std::ranges::upper_bound(pieces_, position_, {}, &Piece::end);
    if (piece == pieces_.end()) return 0;
    const size_t wanted = std::min(most, size_t(piece->end - position_));
    const int64_t offset = position_ - piece->begin;
    const ssize_t count = piece->file < 0 ? ssize_t(piece->text.copy(to, wanted, size_t(offset)))
                                          : pread(piece->file, to, wanted, offset);
    if (count <= 0) return {};
    position_ += count;
    return size_t(count);
}
