// <input type="camera">: a field whose button takes a picture or a movie. The field shows it small, a tap
// shows it large, and the form sends its file.
#pragma once

#include "html/view/capture/CaptureField.h"
#include "html/view/capture/camera/CameraSource.h"

class MovieStill;

class CameraView : public CaptureField, public CameraSource {
  public:
    explicit CameraView(Element* element);
    ~CameraView() override;

    JRef<String*> getCtrlName() override { return newString("camera"); }
    int handleOtherEvent(EventObj& event) override;
    void clearInput() override;
    void setCacheValue(const KeptValue& kept) override;

    /// The text as it was set; one that names no quality leaves that as it is.
    JRef<String*> getVideoQuality() const { return qualityText_; }
    void setVideoQuality(const JRef<String*>& text);
    /// The folder for what is taken: below the storage root, or a link of the page. One that can't be made
    /// leaves it as it is.
    JRef<String*> getPath() const;
    void setPath(const JRef<String*>& text);

  private:
    bool hasContent() const override { return !filePath().empty(); }
    void paintValue(Graphics& graphics, const RectExt& area) override;
    void fetch() override;
    void onContentTap() override;
    void putValue(LinkerHashMap& values, const JRef<String*>& key) override;

    void takeFile(const std::string& path);
    void getFistImageFromVideo();
    void showImagePrewPop();
    void prewVideo();

    JRef<String*> qualityText_;
    JRef<String*> pathText_;
    JRef<ImageExt*> thumbnail_;  // of a movie it comes a moment late
    bool holdsMovie_ = false;
    std::unique_ptr<MovieStill> movieStill_;
};
