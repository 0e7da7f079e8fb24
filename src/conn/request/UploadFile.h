// The body of a form with files, put together in a file of its own: it can be larger than the memory, and it
// can be sent on from where an earlier try has stopped. Made of plain values, so that a thread can write it
// while the client goes on. Knows nothing of the form's format but the entries of platform requests.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "os/base/ByteStream.h"

class TakenFile;

class UploadFile {
  public:
    /// Named after what it holds, below data/formsubmit. A kept one outlives this object, so that another try
    /// finds it.
    UploadFile(const std::string& name, bool isKept);
    ~UploadFile();
    UploadFile(const UploadFile&) = delete;

    void addText(const std::string& text) { pieces_.push_back({text, false}); }
    /// The bytes of a file. None has been chosen when the path is empty.
    void addFile(const std::string& path);
    void addFile(const std::shared_ptr<const TakenFile>& file);
    /// An entry "key:value" with its zero byte. The value of a file is its path.
    void addEntry(const std::string& key, const JRef<ByteStream*>& value, bool isFile);

    /// Writes the file, unless it is there already and nothing in it has changed since. False when one of its
    /// files is missing. Any thread.
    bool write();
    /// What is to be sent when the server has so many bytes; scrambled with the key when there is one. Any
    /// thread; empty when it can't be written.
    std::string from(long received, const std::string& key = {});
    /// Removes it with everything that was made of it.
    void remove() const;
    /// Whether the file belongs to a form that is being written or on its way, or waits for its turn. Any
    /// thread.
    static bool isNeeded(const std::string& path);
    static std::string pathOf(const std::string& name);

    const std::string& path() const { return path_; }
    long size() const;
    /// It was written now: what a server holds under its name is something else.
    bool isNew() const { return isNew_; }
    /// And stays that until all of this has arrived: a try may break before the server has read its new
    /// beginning. False when that can't be remembered.
    bool distrustServer() const;
    bool isServerTrusted() const;

  private:
    struct Piece {
        std::string text;  // or the path of a file
        bool isFile;
        std::shared_ptr<const TakenFile> taken = {};  // kept until it has been read
    };
    bool isCurrent() const;
    std::vector<Piece> pieces_;
    const std::string path_;
    const bool isKept_;
    bool isNew_ = false;
};
