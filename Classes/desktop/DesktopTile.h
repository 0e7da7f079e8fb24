// One installed app on the desktop: its card, a mark when the server doesn't offer it, and while the desktop
// is edited the mark that removes it.
#pragma once

#include <string>

#include "platform/views/UIView.h"

class AppDataInfo;
class DesktopTilesDelegate;

class DesktopTile : public UIView {
  public:
    static constexpr CGSize Size{224, 193};
    DesktopTile(const AppDataInfo& app, DesktopTilesDelegate& delegate);

    const std::string& appId() const { return appId_; }
    void setOfflineImageShow(bool shows) { offlineMark_->setHidden(!shows); }
    void setEditing(bool editing);

  private:
    std::string appId_;
    std::shared_ptr<UIView> offlineMark_, deleteMark_;
};
