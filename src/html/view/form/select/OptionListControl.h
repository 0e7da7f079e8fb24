// What a select and an editable select share: a list of options, read from the element's children, and the
// pop-up page that offers them. Each option knows about its place, and only the selected one is marked.
#pragma once

#include "html/ViewRoles.h"
#include "html/view/core/OfferedOptions.h"
#include "html/view/core/OptionOwner.h"
#include "html/view/form/DropDownControl.h"
#include "os/utils/Sizes.h"

class PopupFinishEvent;
struct PopupMenu;

class OptionListControl : public DropDownControl, public OptionOwner, public OptionsRole {
  public:
    ~OptionListControl() override;

    /// Enough to know the option again.
    int getPreferredSpan(int axis) override { return axis == 0 ? Utils::getPixelByDp(ButtonDp + 60) : 0; }
    int handleOtherEvent(EventObj& event) override;
    void setOptionValue(Option&) override { listChanged(); }
    /// Only selecting counts; an option is left by selecting another.
    bool selectOption(Option& option, bool isSelected) override;

    const ArrayList& getOptions() const { return options_; }
    int getLength() const { return options_.length(); }
    /// Only shortens the list.
    void setLength(int count);
    int getSelectedIndex() const { return selected_ ? placeOf(*selected_) : -1; }
    int placeOf(const Option& option) const override;
    /// An index outside the list changes nothing. No link runs.
    virtual void setSelectedIndex(int index);
    /// A position outside the list appends. Of an option that is in a list already, a copy is added.
    virtual bool add(Option* option, int position);
    bool remove(int position);
    bool removeAll();
    /// Asks for the pop-up page, unless there are no options.
    void showMenu();

    JRef<String*> getInnerHtml() const override;
    /// Reads one "option" element.
    static JRef<Option*> toOption(const Element& element);

  protected:
    explicit OptionListControl(Element* element);
    /// Null outside the list.
    Option* optionAt(int index) const { return options_.at<Option*>(index); }
    Option* selectedOption() const { return selected_.get(); }
    /// Null selects none.
    void mark(Option* option);
    /// Puts options into the list, unmarked.
    void insert(const std::vector<JRef<Option*>>& options, int position);
    /// After a script has changed the options.
    void listChanged();
    /// After any change of the options or of the selection.
    virtual void optionsChanged() { redrawSelf(); }
    /// The user has chosen on the pop-up page; the index lies in the list.
    virtual void onChosen(int index, PopupFinishEvent& event) = 0;
    /// Gives the pop-up its colours, and makes it higher where rows need it.
    virtual void prepareMenu(PopupMenu& menu, RectExt& place) = 0;
    /// The most rows that the pop-up shows at once.
    int showNumber() const;

  private:
    void drop(int position);

    ArrayList options_;
    OfferedOptions offered_;  // on the pop-up page
    JRef<Option*> selected_;
};
