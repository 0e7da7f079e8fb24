// The part of a file that a download has got so far, and whether a later answer continues it. What the server
// called the file's version (its ETag or date) is kept in a small file beside the part.
#pragma once

#include <string>

class HttpRequest;

class PartialDownload {
  public:
    static constexpr char VersionEnding[] = ".version";
    /// Of a document that is to be opened, while it comes: the one that is kept lies beside it.
    static constexpr char OpenedEnding[] = ".part";
    enum Fit {
        Rest,     // the answer goes on where the part ends
        Whole,    // the server sends all of the file again
        Outdated  // a piece of something else: neither it nor the part is of any use
    };

    explicit PartialDownload(std::string path) : path_(std::move(path)) {}

    /// Bytes in the part.
    long size() const;
    /// Empty when the server named none.
    std::string version() const;
    /// Whether the answer is known to be of another version than the part.
    bool hasChanged(const HttpRequest& answer) const;
    /// By the answer's headers; the size of the whole file is 0 or less when nobody knows it.
    Fit fitOf(const HttpRequest& answer, long wholeSize) const;

    /// Leaves an empty part for this answer.
    void begin(const HttpRequest& answer) const;
    /// The file is whole: only its version is forgotten.
    void finish() const;
    void remove() const;

  private:
    const std::string path_;
};
