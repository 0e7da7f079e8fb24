// A list of options that takes no room in its page and is shown on request: as a pop-up page, as a sheet that
// rises from the bottom, or as a small menu beside the view that asked. Its child elements are the options;
// the list of Option records is brought in line with them for each showing.
//
// ContextMenuView.cpp keeps the options, ContextMenuViewForms.cpp shows them.
#pragma once

#include "html/view/core/OfferedOptions.h"
#include "html/view/core/OptionOwner.h"
#include "html/view/core/View.h"
#include "os/base/ArrayList.h"

class listContextMenuView;
class menuSysView;
class UIViewController;
class triangleView;

class ContextMenuView : public View, public OptionOwner {
  public:
    explicit ContextMenuView(Element* element);
    ~ContextMenuView() override;

    JRef<String*> getTitle() const;
    void setTitle(const JRef<String*>& title);

    /// Of Option.
    const ArrayList& getOptions() const { return options_; }
    /// An index outside the list appends.
    void add(const JRef<Option*>& option, int index);
    void remove(int index);
    void removeAll();
    /// Writes what a script has changed in an option back to its element.
    void setOptionValue(Option& option) override;
    int placeOf(const Option& option) const override { return option.index; }
    /// -1: none.
    int getSelectIndex() const { return selectedIndex_; }
    void setSelectIndex(int index);

    /// Only the small menu needs the anchor, and shows nothing without.
    void showMenuFor(View* anchor) override;
    /// The same with the page's view of that id as the anchor.
    void open(const JRef<String*>& anchorId);
    void close();
    /// Whether the small menu takes a choice: it may still be seen while it goes.
    bool isOpen() const { return menuView_ != nullptr; }
    // What the user does with the option that was offered at an index.
    void markOffered(int index);
    /// Follows its link, if it may be chosen.
    void openOption(int index);

    void setParent(View* newParent) override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override {}
    void resetAllAttrsAndStyle(bool force) override;
    void removeView() override;
    void onGrayBgClick() override { close(); }
    int handleOtherEvent(EventObj& event) override;

  private:
    void readOptions();
    void countOptions();
    void showAt(View* anchor);
    void showNow(View* anchor);
    void showNormalType();
    void showListType();
    void showMenuType(View& anchor);
    /// Takes sheet, menu and pointer off the screen at once.
    void takeDown();

    ArrayList options_;
    OfferedOptions offered_;                      // while the menu is shown
    std::vector<JRef<Element*>> optionElements_;  // one for each of options_
    int selectedIndex_;
    int menuWidth_ = SizeNotSet;  // the most that the small menu may take
    WeakRef<View> anchor_;
    // There while they are shown.
    std::shared_ptr<listContextMenuView> actionSheet_;
    std::shared_ptr<menuSysView> menuView_;
    std::weak_ptr<UIViewController> host_;  // whose page it covers
    std::shared_ptr<triangleView> pointerView_;
};
