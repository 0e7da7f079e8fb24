// The small pictures of an album, by their addresses. Each is fetched when it is first drawn and read beside
// the window at the size in which it is shown, so an album of large photos opens at once and stays small.
#pragma once

#include <map>

#include "html/view/core/View.h"

class NSOperation;

class Thumbnails {
  public:
    /// The view gets the server's answers, and is drawn anew when a picture is there.
    explicit Thumbnails(View& view) : view_(view) {}
    ~Thumbnails();

    struct Entry {
        std::shared_ptr<UIImage> image;  // none yet, or none at all
        bool hasFailed = false;
        bool mayStillCome = false;  // it has failed, but the server hasn't said that there is none
        bool isRequested = false;
        CGSize box;             // that it is read for
        std::string fileState;  // at the time of reading, of a file that pages may replace
        std::shared_ptr<NSOperation> reading;
    };
    /// Begins to get it, unless that has been done for this size.
    const Entry& at(const std::string& address, CGSize box);
    /// Another picture may have taken its place; the old one is shown until that is read.
    void readAgain(const std::string& address);
    /// None when it hasn't been read.
    std::shared_ptr<UIImage> known(const std::string& address) const;
    /// The server has answered for the address. What the cache hasn't taken, such as half a picture, is shown
    /// all the same.
    void arrived(const std::string& address, const NSData& answer);
    /// Requests were interrupted: what is missing may be asked for again.
    void forgetRequests();
    /// The page is seen again: what may still come is asked for once more when it is next drawn, and a file
    /// that another page has replaced is read anew.
    void lookAgain();

  private:
    View& view_;
    std::map<std::string, Entry> entries_;
};
