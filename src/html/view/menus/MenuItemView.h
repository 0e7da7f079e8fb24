// One row of a pop-up menu. A tap on a row with entries below it opens those in its place; a tap on any other
// tells the view that opened the pop-up, follows the row's link and closes the pop-up.
#pragma once

#include <functional>

#include "html/view/core/View.h"

class MenuItem;

class MenuItemView : public View {
  public:
    explicit MenuItemView(Element* element);
    ~MenuItemView() override;

    void loadSkinStyle() override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override;
    void paint(Graphics* graphics, const RectExt& area) override;
    int partAt(PointExt) override;
    int handlePenDownEvent(PenDownEvent& event) override;
    int handleTouchCancelEvent(EventObj& event) override;
    void onTap(int part) override;
    bool knowsLongTouch() const override { return false; }

    /// Up and Down mark one of the rows below the view, Return taps the marked one. False without rows.
    static bool takeKey(View& menu, const std::string& key);

  private:
    JRef<Font*> rowFont() const;
    /// Disabled or read-only, and meant to look so.
    bool looksBlocked() const;
    JRef<ImageExt*> markImage();
    void scrollIntoSight();
    /// Takes the selection mark from all other rows.
    void reDrawOtherItems();
    void markRows(const std::function<bool(const MenuItemView&)>& isMarked);
    void openNextLevel(HtmlPage& page);
    void finishChoice(HtmlPage& page);
    void requestRecommendedApps(HtmlPage& page);

    JRef<MenuItem*> item_;
    JRef<ImageExt*> iconImage_;
    bool rowSelected_ = false;  // carries the selection mark
    bool wasShown_ = false;
};
