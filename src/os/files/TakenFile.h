// A file that is needed later, when its page, its app and the cleaners may have changed or removed it.
#pragma once

#include <memory>
#include <string>

/// What a file holds now, for as long as somebody has this object: a request, until its end.
class TakenFile {
  public:
    /// None when it can't be kept, and the file itself has to do. A database whose newest rows aren't in its
    /// file gets a path without a file instead, so that nobody sends it without them.
    static std::shared_ptr<const TakenFile> of(const std::string& file);
    /// What a killed client has left behind.
    static void removeAll();

    ~TakenFile();
    TakenFile(const TakenFile&) = delete;
    const std::string path;  // out of reach for pages, other apps and cleaners

  private:
    explicit TakenFile(std::string own) : path(std::move(own)) {}
};

namespace Utils {

/// Keeps what a file holds now under a name of the caller's own, in a folder that is made if it is missing.
/// From then on the two have nothing to do with each other. True once the whole of it would be found again
/// after a power cut; otherwise the name is as before. Where only the client writes, photos and films share
/// the room of the first one.
bool takeFile(const std::string& from, const std::string& to, bool onlyClientWrites = false);

}  // namespace Utils
