// One tab, menu or sub-menu: what its markup says and how it looks. The bar, the entry's native cell and the
// objects of scripts share it, so it may outlive its place in the bar.
#pragma once

#include <string>

#include "html/view/bars/cells/StateCell.h"

class AttributeSet;

class BarEntry : public Object {
  public:
    /// Reads what all kinds of entries have. Pictures are found from the bar's page.
    BarEntry(View& bar, const AttributeSet& attributes);

    JRef<String*> id;
    JRef<String*> name;
    JRef<String*> text;
    JRef<String*> href;
    JRef<String*> target;
    JRef<String*> bindPage;  // the id of a "page" element that choosing the entry shows, in place of a link
    JRef<String*> iconPath;
    JRef<String*> clickIconPath;
    JRef<String*> currentIconPath;
    JRef<String*> tipText;
    bool showTip = false;
    bool selected = false;
    int index = 0;  // its place in the bar
    CellLooks looks;
    int fontSize = 0;
    WeakRef<StateCell> cell;

    void setIsShowTip(bool isShown);
    void setTipText(const JRef<String*>& newText);

  protected:
    // For the entry's markup: name="value" and a blank, with the value escaped.
    static std::string attributeText(const char* attribute, const JRef<String*>& value);
    /// Nothing for an empty value.
    static std::string optionalText(const char* attribute, const JRef<String*>& value);
    /// Nothing when it isn't set.
    static std::string flagText(const char* attribute, bool isSet);
    /// Tip, bound page and icons, which all kinds write alike.
    std::string tipPageAndIconsText() const;
};
