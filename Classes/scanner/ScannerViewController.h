// The screen that watches through the camera until it sees a code, tells its text and closes. The systems
// differ in the kinds of codes that they read.
#pragma once

#include "Classes/common/DeviceViewController.h"
#include "html/view/capture/code/DecodeWindow.h"
#include "platform/media/CodeReader.h"

class Camera;
class ScanFinder;

class ScannerViewController : public DeviceViewController, public ScannerScreen {
  public:
    ~ScannerViewController() override;
    void setDelegate(std::function<void(const std::string& text)> read) override { read_ = std::move(read); }

    void viewDidLoad() override;
    void viewWillAppear(bool animated) override;
    void viewWillDisappear(bool) override { rest(); }
    void leftBarButtonItemDown() override { closeDecord(); }
    unsigned supportedInterfaceOrientations() override;

  protected:
    explicit ScannerViewController(CodeReader::Kinds kinds) : kinds_(kinds) {}

  private:
    void setupCamera();
    /// Also while the list of messages or another app lies above: no label that the lens passes is meant.
    void rest();
    /// Searches the newest picture beside the window, one at a time.
    void search();
    void onSearched(const std::optional<std::string>& text);
    void openLight();
    void closeDecord();

    const CodeReader::Kinds kinds_;
    std::function<void(const std::string&)> read_;
    std::shared_ptr<Camera> camera_;  // none once the scan is over
    std::shared_ptr<ScanFinder> finder_;
    std::shared_ptr<UIImage> unsearched_;
    bool isSearching_ = false;
    bool isTorchOn_ = false;
};

/// Before system version 7.
class CustomDecordVC : public ScannerViewController {
  public:
    CustomDecordVC() : ScannerViewController(CodeReader::Kinds::Library) {}

    /// An area in fractions of the picture's size. The screen itself crops nothing: it reads codes anywhere.
    static CGRect getScanCrop(const CGRect& area, const CGRect& readerViewBounds);
};

/// From system version 7 on.
class DecordVC4IOS7 : public ScannerViewController {
  public:
    DecordVC4IOS7() : ScannerViewController(CodeReader::Kinds::System) {}
};
