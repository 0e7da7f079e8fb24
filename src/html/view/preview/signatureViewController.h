// The screen of a preview. Every page has a screen of its own already, which fits the page to each turn; for
// a preview it bears all orientations, whatever the app allows, except while a pen is drawing.
#pragma once

#include "view/screens/BaseViewController.h"

class signatureViewController {
  public:
    explicit signatureViewController(BaseViewController& screen);
    /// The screen turns as its app says again.
    ~signatureViewController();
    signatureViewController(const signatureViewController&) = delete;

    void setCanRotate(bool can);

  private:
    WeakRef<BaseViewController> screen_;
    const int appOrientation_;
};
