// The resolved style of a view, of a skin or of a control: property texts, and getters that read them as
// colours, lengths, font sizes and words. Every getter answers the caller's default when the property is
// not set or can't be read. Lengths are pixels, colours 0xAARRGGBB.
//
// Parameters that come back in many getters:
//   defaultInPixels  the default is taken as it is; otherwise it is a number of dp
//   base             what a percentage is taken of
#pragma once

#include "html/css/StyleData.h"
#include "html/css/StyleMap.h"
#include "os/graphics/Geometry.h"

/// Sides of a view in the order of getAbsoluteValue.
enum AbsoluteDirection { DirectionLeft = 0, DirectionTop = 1, DirectionRight = 2, DirectionBottom = 3 };

/// Values of "display" and "visibility".
enum { DisplayBlock = 0, DisplayNone = 1 };
enum { VisibilityInherit = 0, VisibilityVisible = 1, VisibilityHidden = 2 };

/// Four sides of a margin or padding, in pixels.
struct EdgeSizes {
    int top = 0;
    int right = 0;
    int bottom = 0;
    int left = 0;
};

class CSSTable : public StyleMap {
  public:
    CSSTable() = default;
    explicit CSSTable(const StyleMap& properties) : StyleMap(properties) {}

    /// Copies a property map in, replacing equal names.
    void beginCSS(const StyleMap& properties) { add(properties); }
    void addCSSTab(const CSSTable& other) { add(other); }

    /// What layouts and blocks read all the time, found once for all views that share their properties.
    const BoxStyle& box() const { return data_ ? data_->box() : NoBox; }

    // Colours.
    unsigned getColor(const char* name, unsigned defaultColor) const;
    unsigned getColorForKey(const char* name, unsigned defaultColor) const {
        return getColor(name, defaultColor);
    }
    unsigned getBackgroundColor(unsigned defaultColor) const;
    unsigned getCssBackgroundColor(unsigned defaultColor) const { return getBackgroundColor(defaultColor); }
    unsigned getBackgroundClickColor(unsigned defaultColor) const;
    unsigned getBackgroundCurrentColor(unsigned defaultColor) const;
    unsigned getBackGroundSelectedColor(unsigned defaultColor) const;
    /// "color"; a transparent one counts as not set.
    unsigned getFontcolor(unsigned defaultColor) const;
    unsigned getFontFoucsColor(unsigned defaultColor) const;
    unsigned getSndFontColor(unsigned defaultColor) const;
    unsigned getRightFontColor(unsigned defaultColor) const;
    unsigned getLableColor(unsigned defaultColor) const;
    unsigned getPromptcolor(unsigned defaultColor) const;
    unsigned getClickColor(unsigned defaultColor) const;
    unsigned getCurrentColor(unsigned defaultColor) const;
    unsigned getTitleFontColor(unsigned defaultColor) const;
    unsigned getTitleColor(unsigned defaultColor) const { return getTitleFontColor(defaultColor); }
    unsigned getTitleBackGourndColor(unsigned defaultColor) const;
    unsigned getTitleBackgroundColor(unsigned defaultColor) const {
        return getTitleBackGourndColor(defaultColor);
    }
    unsigned getCSSBorderColor(unsigned defaultColor) const;
    unsigned getFocusCSSBorderColor(unsigned defaultColor) const;
    unsigned getButtonBackgroundColor(unsigned defaultColor) const;
    unsigned getselectBackgroundColor(unsigned defaultColor) const;

    // Font sizes and font style. With rawDefault the default is a font size, else a size in dp.
    int getFontSizeForKey(const char* name, int defaultSize, bool rawDefault) const;
    int getFontsize(int defaultSize, bool rawDefault) const;
    int getSndFontSize(int defaultSize, bool rawDefault) const;
    int getRightFontSize(int defaultSize, bool rawDefault) const;
    int getTitleFontsize(int defaultSize, bool rawDefault) const;
    int getLableSize(int defaultSize, bool rawDefault) const;
    /// 2 for italic and oblique.
    int getFontStyle(int defaultStyle) const;
    /// 1 for bold.
    int getFontWeight(int defaultWeight) const;
    int getFontWeightByKey(const char* name, int defaultWeight) const;
    /// The decoration flags of Font: 4 underline, 0x20 line-through.
    int getTextDecoration(int defaultFlags) const;
    /// Pixels added to the height of each text line.
    int getLineHeight(int defaultSize, bool defaultInPixels) const;

    // Plain lengths.
    int getBorderSize(int defaultSize, bool defaultInPixels) const;
    int getBorderSize(const JRef<String*>& name, int defaultSize, bool defaultInPixels) const;
    int getBorderSize(const char* name, int defaultSize, bool defaultInPixels) const;
    int getBorderRadius(int defaultSize, bool defaultInPixels) const;
    int getBackgroundRadius(int defaultSize, bool defaultInPixels) const;
    int getPenSize(int defaultSize, bool defaultInPixels) const;
    int getIconWidth(int defaultSize, bool defaultInPixels, int base) const;
    int getIconHeight(int defaultSize, bool defaultInPixels, int base) const;
    int getRIconWidth(int defaultSize, bool defaultInPixels, int base) const;
    int getRIconHeight(int defaultSize, bool defaultInPixels, int base) const;

    // Lengths of the layout: SizeNotSet when unset, SizeFillRest for "fill_parent".
    int getStyleWidth(int base) const;
    int getStyleHeight(int base) const;
    int getStyleWidthByKey(const char* name, int base) const;
    int getStyleHeightByKey(const char* name, int base) const;
    int getStyleIntValue(const char* name, int base, int defaultSize) const;
    void setStyleWidth(const JRef<String*>& text);
    /// Whether "height" is a percentage.
    bool isHeightRelative() const;
    /// "left", "top", "right" or "bottom"; present tells whether the style sets it.
    int getAbsoluteValue(AbsoluteDirection side, int base, bool& present, int defaultSize) const;
    int getCellPadding(int defaultSize) const;
    int getCellWidth(int base) const;
    int getColspacing(int base) const;
    int getRowspacing(int base) const;

    int getPaddingTop(int base, int defaultSize) const;
    int getPaddingRight(int base, int defaultSize) const;
    int getPaddingBottom(int base, int defaultSize) const;
    int getPaddingLeft(int base, int defaultSize) const;
    /// One to four values of a named property; false when it is not set.
    bool getPaddingByKey(const char* name, int base, int defaultSize, EdgeSizes& sides) const;
    int getMarginTop(int base) const;
    int getMarginRight(int base) const;
    int getMarginBottom(int base) const;
    int getMarginLeft(int base) const;
    void setMargin(const JRef<String*>& text);

    // Words.
    int getDisplay(int defaultDisplay) const;
    int getVisibility(int defaultVisibility) const;
    Alignment getTextAlign(Alignment defaultAlignment) const;
    Alignment getAlign(Alignment defaultAlignment) const;
    /// "text-valign" or "vertical-align".
    Alignment getVerticalAlign(Alignment defaultAlignment) const;
    void setTextAlign(Alignment alignment);
    void setVerticalAlign(Alignment alignment);
    /// 0 top, 50 middle, 100 bottom.
    int getIconValign(int defaultAlignment) const;
    int getRIconValign(int defaultAlignment) const;
    int getRightCaptionValign(int defaultAlignment) const;
    bool getHideLicon() const;
    bool getHideRicon() const;
    JRef<String*> getButtonLocation(const JRef<String*>& defaultLocation) const;
    /// "location"; empty when shorter than two characters.
    JRef<String*> getToastLocation() const;
    /// Fractions from 0 to 1; anything else gives the default.
    float getBackgroundOpacity(float defaultOpacity) const;
    float getAlpha(float defaultAlpha) const;
    float getOpacityForKey(const char* name, float defaultOpacity) const;

    // Images: the path without its "url(" ... ")" and quotes; empty when unset, "none" as it stands.
    JRef<String*> getImageForKey(const char* name) const;
    static JRef<String*> getImage(const JRef<String*>& text);
    JRef<String*> getBackgroundImage() const;
    JRef<String*> getBackgroundClickImage() const;
    JRef<String*> getOverlayImage() const;
    JRef<String*> getOverlayClickImage() const;
    JRef<String*> getIconOverlayImage() const;
    JRef<String*> getLIcon() const;
    JRef<String*> getRIcon() const;
    JRef<String*> getClickLIcon() const;
    JRef<String*> getClickRIcon() const;
    JRef<String*> getIconOpenImage() const;
    JRef<String*> getIconCloseImage() const;
    JRef<String*> getIconLeafImage() const;
    JRef<String*> getSelectedIcon() const;
    JRef<String*> getTitleOverlayImage() const;
    JRef<String*> getTitleOverlayClickImage() const;

    /// A length text in pixels, 0 when it can't be read; isPercent tells a percentage of base.
    static int parseLength(const JRef<String*>& text, bool& isPercent, int base);
    /// A font-size text as a factor of the default size. The flag is set for a factor and left alone
    /// otherwise.
    static double parseLengthForFont(const JRef<String*>& text, bool& isFactor);

  private:
    static constexpr BoxStyle NoBox{};

    int getIconSize(const char* name, int defaultSize, bool defaultInPixels, int base) const;
};
