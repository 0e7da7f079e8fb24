// The native screens that work on a collection of photos, as pages and scripts open them.
#pragma once

#include <functional>
#include <memory>

class HtmlPage;
class PhotoCollection;

struct PhotoRequest {
    std::shared_ptr<PhotoCollection> photos;
    /// While the screen closes: whether by its button "Done".
    std::function<void(bool isConfirmed)> closed = {};

    /// The camera starts with the one at the front.
    bool prefersFrontCamera = false;
    /// The viewer starts at this photo; -1 is the last one.
    int startIndex = -1;
    bool canDelete = true;
    /// How the viewer deletes a photo; without one it only leaves the list.
    std::function<void(int index)> deletePhoto = {};
};

class PhotoScreen {
  public:
    enum Kind { Camera, Album, Viewer };
    /// Presents that screen over the one on top, until the page that asks closes.
    static void open(Kind kind, PhotoRequest request, HtmlPage* asker);

  protected:
    ~PhotoScreen() = default;
    PhotoCollection& photos() const { return *request.photos; }
    /// Tells who asked, once.
    void tellClosed(bool isConfirmed);

    PhotoRequest request;  // set before the screen's view is loaded
};
