// A "menubar": up to ten menus side by side, of which those with sub-menus open a panel.
#pragma once

#include "html/view/bars/PageBarView.h"
#include "html/view/bars/menubar/MenuAttribute.h"
#include "html/view/bars/menubar/MenuBarLook.h"

class SubMenuPopup;

class MenuBarView : public PageBarView {
  public:
    explicit MenuBarView(Element* element);
    ~MenuBarView() override;

    void loadSkinStyle() override;
    void createSysView() override;
    void removeFromSuperView() override;
    void synPageIndex(const JRef<View*>& page) override;
    void removeAllSelectStatus();
    void onGrayBgClick() override { closeSubMenu(false); }
    void setFocus(bool hasFocus) override;
    /// Shows the menu's page too, but opens no link.
    void setSelectedIndex(int index) override;
    JRef<String*> getInnerHtml() const override;

    const MenuBarLook& look() const { return look_; }
    /// Opens or closes the panel of a menu with sub-menus, and carries out any other menu.
    void popSubViewWithTag(int index, const UIView& cell);
    void openSubLinkWithTag(const JRef<SubMenuAttribute*>& subMenu);
    bool isOpeningSubMenu() const;
    void closeSubMenu(bool immediately);

  private:
    JRef<BarEntry*> makeEntry(const Element& menu, Origin origin) override;
    void setStyle() override;
    int naturalHeight() const override;
    std::shared_ptr<CellGroup> makeNativeBar() override;
    bool followsShownPage(bool /*isFirstBar*/) const override { return true; }

    bool isForPage(const JRef<String*>& pageId) const;
    MenuAttribute& menuAt(int index) const { return static_cast<MenuAttribute&>(*entries_[index]); }
    bool hasTextOptions() const;
    void parseSubMenuAttribue(const Element& of, bool isOfPage, MenuAttribute& menu);
    void loadOwnBackgrounds(const Element& menu, MenuAttribute& record);
    void loadBackgrounds(const CSSTable& from, const std::string& prefix, CellLooks& into);
    void popSubMenu(int index, const UIView& cell);
    void carryOut(const BarEntry& entry);

    MenuBarLook look_;
    std::shared_ptr<SubMenuPopup> popup_;  // none while no panel is open or opening
    int popupIndex_ = -1;                  // of its menu
};
