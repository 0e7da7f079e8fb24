// What the client brings along: user-visible texts by key in the device's language, bundle files, and the
// fonts and point sizes that pages' density-independent sizes mean.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "os/base/String.h"
#include "os/graphics/Font.h"

class ResMng {
  public:
    /// The client's main object makes it at start-up, once the density is known, and ends it.
    ResMng();
    ~ResMng();
    ResMng(const ResMng&) = delete;
    ResMng& operator=(const ResMng&) = delete;
    static ResMng* getInstance();

    /// The text of a key, or the key itself when there is none.
    static JRef<String*> getResVal(const JRef<String*>& key);
    static JRef<String*> getResVal(const char* key);
    static std::string getResVal(const std::string& key);
    /// "Version: 2.1", for the key of "Version".
    static std::string labelled(const char* key, const std::string& value);
    /// The text with the value where it has "%s".
    static JRef<String*> textAbout(const char* key, const JRef<String*>& value);
    /// "@{%key%}@", as the texts of pages and apps may be written, gives the text of that key; every other
    /// text stays as it is.
    static JRef<String*> inUserLanguage(const JRef<String*>& text);
    /// A whole bundle file as text; empty when it is missing.
    static JRef<String*> getXmlVal(const std::string& name, const std::string& type);

    /// Flags as in FontFlag.
    static JRef<Font*> getFont(int flags, int pointSize) { return new Font(flags, pointSize); }

    /// The largest point size whose line fits into so many dp (1 to 160); -1 for others.
    int getFontSize(int dp);
    /// Apps made for the older system have a table of their own.
    int getIOS6FontSize(int dp);
    /// Makes the list anew, for a screen of another density.
    void initFontSizeList();

  private:
    std::vector<int> pointSizes_;   // index: dp
    std::map<int, int> ios6Sizes_;  // read from the bundle on the first use
};
