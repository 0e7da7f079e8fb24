// A line of text that the user types or takes from a list of options. Its value is that text;
// setting it selects no option.
#pragma once

#include "html/view/form/select/OptionListControl.h"
#include "html/view/form/text/TypedDropDown.h"

class ESelectView : public TypedDropDown<OptionListControl> {
  public:
    explicit ESelectView(Element* element);

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    int partAt(PointExt point) override;
    void onTap(int part) override;
    void setDefaultValue() override;
    void getParagraphPostParams(const JRef<LinkerHashMap*>& params) override {
        View::getParagraphPostParams(params);
    }
    std::optional<KeptValue> getCacheValue() override { return KeptValue{value->str()}; }
    void setCacheValue(const KeptValue& kept) override;

    /// The option's text becomes the value.
    void setSelectedIndex(int index) override;

  protected:
    void paintContent(Graphics& graphics, const RectExt& textArea) override;
    void onChosen(int index, PopupFinishEvent&) override { setSelectedIndex(index); }
    void prepareMenu(PopupMenu& menu, RectExt& place) override;

  private:
    static constexpr int TextPart = WholeView + 1;  // all else calls up the options

    JRef<Option*> defaultOption_;  // the one that the markup has selected
};
