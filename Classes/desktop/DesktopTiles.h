// The installed apps on the desktop and, after them, a tile that leads to more: one row when the device lies
// on its side, rows of three when it stands. A long touch makes them wobble under their delete marks.
#pragma once

#include "Classes/manage/apps/AppList.h"
#include "platform/scroll/UIScrollView.h"

class DesktopTile;

class DesktopTilesDelegate {
  public:
    virtual void openApp(const std::string& appId) = 0;
    virtual void processUninstallApp(const std::string& appId) = 0;
    virtual void processLongPress() = 0;
    virtual void addApps() = 0;

  protected:
    ~DesktopTilesDelegate() = default;
};

class DesktopTiles : public UIScrollView {
  public:
    static constexpr CGFloat RowHeight = 209;
    /// The delegate owns the tiles.
    explicit DesktopTiles(DesktopTilesDelegate& delegate);

    void show(const AppRecords& apps);
    bool isEmpty() const { return tiles_.empty(); }
    /// Exactly these get the mark.
    void setAppCellOffLineState(const AppRecords& apps);
    void setEditing(bool editing);
    void setLandscape(bool isLandscape);
    void layoutSubviews() override;

  private:
    CGRect placeOf(int index) const;

    DesktopTilesDelegate& owner_;
    std::vector<std::shared_ptr<DesktopTile>> tiles_;
    std::shared_ptr<UIView> addTile_;
    bool isLandscape_ = true;
};
