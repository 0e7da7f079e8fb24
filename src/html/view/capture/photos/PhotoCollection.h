// The photos that the user has gathered for an upload or for a script, each a JPEG file from the moment that
// it is taken or picked. The page's strip and the screens over it work on the same collection.
#pragma once

#include <memory>
#include <string>
#include <vector>

class UIImage;

struct PhotoUpLoadImageAttribute {
    std::string fileName;
    std::string fullPath;
    std::string fileDescription;     // set by a script
    std::string imageUrlStr;         // the photo of the album that it was made from; empty from the camera
    bool isSavedToAlbum = true;      // or needn't go there
    bool isSavedToDataBase = false;  // the user has confirmed it, and it has its row
    bool isEarlier = false;          // it was there when the camera opened, or went with a form under it
};

class PhotoCollection {
  public:
    static constexpr int DefaultMaximum = 5;
    /// The narrow side of a phone's screen, the wide one of a tablet's.
    static int defaultWidth();

    std::vector<PhotoUpLoadImageAttribute> pics;
    std::string folderPath;  // a whole path; new photos go there
    int maxNumber = DefaultMaximum;
    int maxWidth = defaultWidth();  // pixels; 0 or less: any

    int getCurrentImageCount() const { return static_cast<int>(pics.size()); }
    /// Null outside the list.
    PhotoUpLoadImageAttribute* at(int index) {
        return index >= 0 && index < getCurrentImageCount() ? &pics[index] : nullptr;
    }
    int limit() const { return maxNumber > 0 ? maxNumber : DefaultMaximum; }
    bool isFull() const { return getCurrentImageCount() >= limit(); }
    /// "2/5".
    std::string counterText() const;
    std::vector<std::string> paths() const;
    bool hasFromAlbum(const std::string& albumPath) const;
    void setEarlier() {
        for (PhotoUpLoadImageAttribute& photo : pics) photo.isEarlier = true;
    }

    /// Writes the picture, no wider than allowed, and appends it. False when it can't be written; the user
    /// has been told.
    bool add(const std::shared_ptr<UIImage>& picture, const std::string& albumPath = {});
    /// Takes it off the list, also for whoever loads the folder again; its file stays.
    void remove(int index);

  private:
    static std::string getFileName();
};
