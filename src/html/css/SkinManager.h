// The built-in skins and the themes of apps: which look a control has before its page says anything.
#pragma once

#include "html/css/SkinInfo.h"
#include "html/css/ThemeInfo.h"
#include "os/base/JRef.h"
#include "os/base/Object.h"

class String;
class View;

/// Kinds of control that have a skin of their own; every other one is the tag id of its element.
enum SkinControlType {
    SkinAlert = 41,
    SkinLink = 59,
    SkinButton = 93,
    SkinText = 125,
    SkinAutoCompleteText = 126,
    SkinDecode = 127,
    SkinTextArea = 128,
    SkinCheckBox = 129,
    SkinRadio = 130,
    SkinFile = 131,
    SkinCamera = 132,
    SkinRecord = 133,
    SkinDate = 134,
    SkinTime = 135,
    SkinPopMenu = 141,
    SkinListItemOne = 143,
    SkinListItemTwo = 144,
    SkinListItemCheckBox = 145
};

class SkinManager : public Object {
  public:
    static SkinManager* getInstance();
    static void releaseInstance();

    /// Builds the built-in themes again, for the density that is set.
    void loadSkin();
    /// Copies of the built-in themes, for new and for old apps.
    JRef<ThemeInfo*> getGlobalThemeInfo() const;
    JRef<ThemeInfo*> getOldGloablThemeInfo() const;
    /// Lays an app's theme file over the record; without the file nothing changes.
    void loadAppTheme(const JRef<String*>& appId, const JRef<String*>& themeName,
                      const JRef<ThemeInfo*>& theme, int density);
    /// The skin of a control type in the theme of the app's window, else the built-in one, else none.
    JRef<SkinInfo*> getControlSkinInfo(int controlType, const JRef<String*>& appId) const;
    /// The control type of a view; with a type other than -1, that type.
    int getTagid(View* view, int type) const;

  private:
    JRef<ThemeInfo*> theme_;
    JRef<ThemeInfo*> oldTheme_;
};
