// A choice of one among several options, made on a pop-up page. While there are options one of them is
// selected, and what the select shows and submits is always that one's.
#pragma once

#include "html/view/form/select/OptionListControl.h"

class SelectView : public OptionListControl, public AwaitingRole {
  public:
    explicit SelectView(Element* element);

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void onTap(int) override { showMenu(); }
    JRef<String*> getName() override;
    /// Selects the first option with that value, in any letter case.
    void setValue(const JRef<String*>& text) override;
    void setSelectedIndex(int index) override;
    void setDefaultValue() override;
    void getParagraphPostParams(const JRef<LinkerHashMap*>& params) override;
    std::optional<KeptValue> getCacheValue() override;
    /// An option that isn't there yet is selected when a script adds it, unless another one is chosen before.
    /// Until then none with a value is: the user would send what he hasn't chosen. A draft without a choice,
    /// such as one that was saved before there were options, takes none away.
    void setCacheValue(const KeptValue& kept) override;
    void forgetAwaited() override;

    /// Takes the value from the selected option.
    void ResetValue();

    /// Markup without an option changes nothing.
    void setInnerHtml(const JRef<String*>& markup);
    /// With 1 before the options that are there, else behind them. False for markup without an option.
    bool appendHtml(const JRef<String*>& markup, int where);

  protected:
    void paintContent(Graphics& graphics, const RectExt& textArea) override;
    void optionsChanged() override { ResetValue(); }
    void onChosen(int index, PopupFinishEvent& event) override;
    void prepareMenu(PopupMenu& menu, RectExt& place) override;

  private:
    std::vector<JRef<Option*>> optionsOf(const JRef<String*>& markup) const;
    /// Null when there is none.
    Option* optionOf(const KeptValue& kept) const;

    std::optional<KeptValue> awaited_;
    WeakRef<Option> standIn_;  // shown until its option comes
};
