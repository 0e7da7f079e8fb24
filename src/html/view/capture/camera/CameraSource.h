// Who asks for the camera, an input of a form or a script's window: what is to be taken, and into which file.
#pragma once

#include <memory>
#include <string>

#include "os/base/String.h"

class PickerImageEvent;
class UIImage;

class CameraSource {
  public:
    // The numbers are those of kestViewController::startImagePicker.
    enum Mode { Still, Video, VideoAudio };
    enum Quality { High, Normal, Low };

    /// "still", "video" or "videoaudio"; any other text sets the first.
    JRef<String*> getMode() const;
    void setMode(const JRef<String*>& text);
    /// A number of pixels, perhaps with "px", to which pictures are scaled; any other text: as taken.
    JRef<String*> getPwidth() const { return pwidthText_; }
    void setPwidth(const JRef<String*>& text);
    /// As it was set, and after a picture that picture's. Only the last part of a path counts. Without one
    /// each capture is named by its time.
    JRef<String*> getFileName() const { return shownName_; }
    void setFileName(const JRef<String*>& text);

    /// The whole path at which a movie is to be kept.
    std::string moviePath() const;

    bool savesToAlbum = false;

  protected:
    CameraSource();
    virtual ~CameraSource() = default;

    /// "high", "normal" or "low"; any other text gives the fallback.
    static Quality qualityOf(const JRef<String*>& text, Quality fallback);
    static std::string temporaryFolder();
    /// The file of what the picker has sent, which for a picture is written now. Empty when it could not be
    /// written; the user has been told.
    std::string keep(const PickerImageEvent& event, const JRef<String*>& appId);

    Mode mode = Still;
    Quality quality = Normal;
    std::string captureFolder;  // a whole path

  private:
    /// Where the next file is written now: the name with the extension, in the capture folder.
    std::string pathWith(const std::string& extension) const;

    JRef<String*> pwidthText_;
    int pictureWidth_ = -1;
    JRef<String*> shownName_;
    std::string givenName_;
};
