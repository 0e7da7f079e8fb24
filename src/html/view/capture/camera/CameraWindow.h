// The camera for a script that has no input on its page. It is a view only so that the picker can answer it.
#pragma once

#include "html/js/engine/ScriptValue.h"
#include "html/view/capture/camera/CameraSource.h"
#include "html/view/core/View.h"

class CameraWindow : public View, public CameraSource {
  public:
    explicit CameraWindow(HtmlPage* page);

    /// "high", "normal" or "low"; any other text sets the second.
    JRef<String*> getQuality() const;
    void setQuality(const JRef<String*>& text) { quality = qualityOf(text, Normal); }
    /// Scripts can read it back until the next start: whatever is taken goes to data/tmp.
    const std::string& getPath() const { return captureFolder; }
    void setPath(const JRef<String*>& link);

    void startCamera();
    int handleOtherEvent(EventObj& event) override;
    /// Whether the last attempt has left a file; the value is its whole path.
    bool isSuccess() const { return isSuccess_; }

    /// Runs after each capture, and when the app may not use the camera.
    ScriptObject onCallback;

  private:
    const WeakRef<HtmlPage> page_;
    const JRef<String*> appId_;
    bool isSuccess_ = false;
};
