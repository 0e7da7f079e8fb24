// The base of everything a page shows. A view stands for one element: it holds the element's resolved style,
// its rectangle within its parent, and the native view when it needs one. Most views don't: a text in a block
// is painted by the nearest native view above it.
//
// To write a view: derive from View (or BlockView when it has children), answer the size you take in setSize,
// draw in paint, say what can be pressed in partAt and act in onTap; then add a row to the view factory.
// A feature adds nothing here: it has roles (ViewTree.h) and attachments.
#pragma once

#include <forward_list>
#include <memory>
#include <typeinfo>

#include "event/Module.h"
#include "html/css/CSSTable.h"
#include "os/base/Object.h"
#include "os/base/String.h"
#include "os/graphics/Geometry.h"
#include "platform/base/NSData.h"
#include "platform/base/WeakRef.h"

class ArrayList;
class AttributeSet;
class ByteStream;
class DrawEvent;
class Element;
class Font;
class Graphics;
class HtmlDocument;
class HtmlPage;
class ImageExt;
class LinkerHashMap;
class Option;
class PenDownEvent;
class PenEvent;
class PenLongTouchEvent;
class PenUpEvent;
class SkinInfo;
struct TextStyle;
class UIImage;
class UIView;

/// Insets of an image whose middle is stretched.
struct Point9Area {
    int top = 0;
    int left = 0;
    int bottom = 0;
    int right = 0;
};

/// The window-style bit of views that can take the focus.
constexpr int WndStyleFocusable = 0x10000;

class View : public Module, public Object {
  public:
    /// Registers the view with its page. A view without an element takes part in no page and no layout.
    explicit View(Element* element);
    ~View() override;
    View(const View&) = delete;
    View& operator=(const View&) = delete;

    // Subclasses read and write these directly.
    int wndStyle = 0;  // first, where it fits into the room that Object leaves
    JRef<Element*> element;
    JRef<AttributeSet*> attributes;
    View* parent = nullptr;
    StyleMap styleMap;      // what skin, page sheet and inline style say; scripts' getAttribute reads it
    StyleMap scriptStyles;  // what scripts and other views set later; always wins
    CSSTable style;         // the result of both: read this one
    JRef<SkinInfo*> skin;
    std::shared_ptr<UIView> sysView;  // the own native view, when there is one
    RectExt rect;                     // within the parent; margins are outside
    int contentWidth = 0;             // what a block's children take, at least its own size
    int contentHeight = 0;
    int paddingLeft = 0;
    int paddingTop = 0;
    int paddingRight = 0;
    int paddingBottom = 0;
    int marginLeft = 0;
    int marginTop = 0;
    int marginRight = 0;
    int marginBottom = 0;
    int borderRadius = 0;
    unsigned backgroundColor = 0;
    unsigned fontColor = 0;
    JRef<Font*> font;
    JRef<ImageExt*> backgroundImage;  // decoded from "background-image"
    JRef<String*> id;
    JRef<String*> name;
    JRef<String*> value;
    JRef<String*> defaultValue;  // the markup's value, for a form's reset
    JRef<String*> href;
    JRef<String*> urltype;
    JRef<String*> filename;
    int sessionId = -1;     // of the view's own script request; -1: none
    bool isPoint9 = false;  // the background image is stretched as "point9area" says
    bool disabled = false;
    bool readonly = false;
    bool persistNormal = false;  // keeps its normal colours while disabled or read-only
    bool focus = false;
    bool visible = true;  // as getVisible last found it

    // Events. All calls answer 0 for "not handled".
    int getModuleId() override { return ModuleNone; }
    /// Hands the event to one of the calls below. Page and view stay alive until that returns, even when a
    /// link closes the page. Subclasses override those calls, not this one.
    int handleEvent(EventObj& event) override;
    /// Passes an event to handleEvent, a draw event only while the view is visible. 0: not handled.
    int handleUIEvent(EventObj& event) override;
    /// Calls paint with the client rectangle.
    virtual int handleDrawEvent(DrawEvent& event);
    virtual void paint(Graphics*, const RectExt& /*area*/) {}
    // The pen calls of the base track the press (see below); an override that wants that calls the base's.
    virtual int handlePenDownEvent(PenDownEvent& event);
    /// The finger lifts inside the view. One that lifts outside cancels the touch, unless that sets
    /// something.
    virtual int handlePenUpEvent(PenUpEvent& event);
    /// Whether the touch sets something, as the push on a switch does: it counts also where the finger lifts
    /// beside the view, at this place in it.
    virtual bool isSetByTouch(PointExt /*at*/) const { return false; }
    virtual int handleTouchCancelEvent(EventObj& event);
    /// Whether a finger that rests where it came down means something else than a slow tap. If not it stays
    /// pressed, and still may lift or go on to scroll.
    virtual bool knowsLongTouch() const { return true; }
    /// Opens the long-click link of the view or of the nearest one above that has one. The press has ended
    /// by then, and no tap follows.
    virtual int handlePenLongTouchEvent(PenLongTouchEvent& event);
    /// Typing, scrolling, a choice from a pop-up, a picture that has arrived ...
    virtual int handleOtherEvent(EventObj&) { return 0; }

    // Presses. A tap is a finger that goes down and up on the same part of a view.
    static constexpr int WholeView = 0;  // the part of a view that has only one; others count on from here
    static constexpr int NoPart = -1;    // the touch belongs to the block above
    static constexpr int LookOnlyPart = -2;  // likewise, but the view looks pressed meanwhile
    static constexpr int DeadPart = -3;      // nobody gets the touch, as on a disabled button
    /// What a finger would press at a point, counted from the view's top left corner.
    virtual int partAt(PointExt) { return NoPart; }
    virtual void onTap(int /*part*/) {}
    /// The pressed look has come or gone.
    virtual void onPressChanged() { redrawSelf(); }
    bool isPressed() const { return pressedPart_ >= WholeView || pressedPart_ == LookOnlyPart; }
    bool isPressed(int part) const { return pressedPart_ == part; }
    /// Ends the press without a tap.
    void cancelPress() { setPressedPart(DeadPart); }
    /// Where a touch is, counted from the view's top left corner, whichever native view it came from.
    PointExt pointOf(const PenEvent& event);
    /// Whether the view is offered the touches that views below it leave.
    virtual bool takesTouchesFromBelow() const { return false; }
    /// Offers a touch to the nearest such view above; true when it is taken.
    bool parentDoWithTouchEvent(EventObj& event);

    // Attachments: what a feature has to remember about any view, one object for each type, ending with it.
    /// Made at the first call.
    template <class T>
    T& attachment() {
        if (!findAttachment<T>()) attachments_.push_front({&typeid(T), std::make_shared<T>()});
        return *findAttachment<T>();
    }
    template <class T>
    T* findAttachment() const {
        return static_cast<T*>(attachmentOfType(typeid(T)));
    }

    // What subclasses answer in their own way.
    int getClass() const override { return ClassIdView; }
    /// The dimming layer that this view asked for was tapped.
    virtual void onGrayBgClick() {}
    /// Lays the view out and answers its size, which is also stored in rect. The style sizes include borders
    /// and paddings, not margins; SizeNotSet when the style doesn't set them.
    virtual SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight);
    Element* getElement() const;
    View* getParent() const { return parent; }
    /// Takes the parent and computes the style: skin, page sheet, inline style, then what scripts set. Then
    /// comes initCssProperties.
    virtual void setParent(View* newParent);
    /// Like setParent, but keeps the children's views.
    virtual void resetParent(View* newParent);
    virtual int getPreferredSpan(int axis);
    /// The code of "align" (axis 0) or "valign" (axis 1).
    virtual int getAlignment(int axis, int defaultAlignment);
    JRef<AttributeSet*> getAttributes() const;
    /// The form's reset: the value is the markup's again.
    virtual void setDefaultValue();
    /// Adds what the view submits with its form. A value that isn't valid stops the submission.
    virtual void getParagraphPostParams(const JRef<LinkerHashMap*>& params);
    /// A bar marks its entry of the page that is shown now.
    virtual void synPageIndex(const JRef<View*>& page);
    virtual bool isValidateViewSuccess() { return true; }
    /// A submission has stopped at this view. Text controls take the focus as well.
    virtual void onValueRefused() { showToast(); }
    /// Tells the user why the value isn't valid.
    virtual void showToast() {}
    /// For "script:popmenu(id)": shows that context menu for this view and answers true.
    bool popContextmenu(const JRef<String*>& command);
    /// What a context menu does for the view that calls it.
    virtual void showMenuFor(View* anchor);
    /// The markup of a pop-up with one item for each option (a list of Option).
    JRef<String*> getPopMenuXml(const JRef<Element*>& menu, ArrayList& options);
    void getPopPageXml(const JRef<Element*>& menu, const JRef<Option*>& option, ByteStream& into, int index);
    /// The element's "option" children as Option records.
    void parseMenuData(ArrayList& options);
    void setVisible(bool isVisible) { visible = isVisible; }
    virtual void setImageBody(const JRef<ByteStream*>& body);
    virtual void setNSImageBody(const NSData& data, bool failed, const JRef<String*>& url, bool mayBeKept);
    int getWndStyle() const { return wndStyle; }
    /// Makes or re-frames the native view; takes it away while the view is not shown.
    virtual void createSysView();
    virtual void drawSubview() {}
    virtual PointExt GetContentOffSet();
    virtual bool Container(int x, int y) const;
    virtual bool Container(const RectExt& area) const;
    virtual void removeFromSuperView();
    virtual JRef<String*> getName();
    virtual void setDisabled(bool isDisabled);
    JRef<String*> getID();
    void setID(const JRef<String*>& newId);
    virtual JRef<String*> getValue();
    bool getDisabled() const { return disabled; }
    /// Whether the user may change it.
    bool isUsable() const { return !disabled && !readonly; }
    virtual void setFocus(bool hasFocus);
    bool getFocus() const { return focus; }
    /// Appends the views with a tag id, this one included, depth first.
    virtual void getViews(ArrayList& into, int tagId);
    /// Takes the view out of the page: native view and registrations. The object stays.
    virtual void removeView();
    virtual void getViewbyName(const JRef<String*>& viewName, const JRef<ArrayList*>& into);
    virtual JRef<String*> toXml();
    /// The outer rectangle: the view and its margins.
    virtual RectExt getViewRectNoMargin();
    /// Has the view shown anew; with true its size may have changed. While a script runs that waits:
    /// PendingLayout.h.
    virtual void onStyleChanged(bool layoutChanged);
    /// Moves the native view, made when it is missing.
    virtual void moveToNewPosition(RectExt to);
    /// Fits the native views that a view keeps within its own to the size that this one has now.
    virtual void placeNativeParts() {}
    void moveBrothersToNewPosition();
    virtual void moveChildsToNewPosition() {}
    /// Lays the skin of the control under the page's style; runs before everything else of the cascade.
    virtual void loadSkinStyle() {}
    virtual void parseBaseAttribute();
    /// After an orientation change: views with styles of their own for landscape compute theirs again.
    virtual void resetAllAttrsAndStyle(bool force);
    virtual JRef<String*> getCtrlName();
    void processSessionId(int newSessionId) { sessionId = newSessionId; }
    virtual void deleteNetRequest();
    virtual void onDragViewLoadingFinished(bool isTop);
    /// A child has made its native view.
    virtual void onChildSysViewCreated(View* child);
    /// A script sets one style property; code is its number in the script's style object (49: display).
    virtual void setCssStyleFromJS(const JRef<String*>& property, const JRef<String*>& text, int code);
    virtual void tryCreateRecordFolderIfNeed() {}
    /// Takes from the style what the view keeps of it. The one place for that: it runs whenever the style has
    /// been computed or changed, by the markup, a script, a class, a theme or a turn of the device.
    virtual void initCssProperties() {}
    /// For who has changed the style himself; layout and redraw are still to come.
    void onCssChangedNoRedraw() { initCssProperties(); }
    RectExt getMaxShowRect();
    virtual void childViewOnStart() {}
    virtual void childViewOnStop() {}
    virtual void didEnterBackground() {}
    virtual void didBecomeActive() {}

    // The page.
    int getTagType() const;  // -1 without an element
    HtmlPage* getPage() const;
    JRef<String*> getAppId() const;
    JRef<String*> getPageLocationPath() const;
    bool isDefaultDp() const;
    void closePage();
    void putViewById();
    JRef<String*> getAttribute(int attributeId) const;

    // Native views.
    /// The native view of the parent, made now when it isn't there: the place for own native views.
    virtual std::shared_ptr<UIView> parentSysView();
    /// The own native view, made now when it isn't there.
    virtual std::shared_ptr<UIView> needSysView();
    /// The nearest native view, the own one included, and where this view stands in it.
    std::shared_ptr<UIView> getSuperViewAndLocation(PointExt& location) const;
    /// The own drawing rectangle in the own native view, or in the nearest one above.
    RectExt GetClientRect() const;
    PointExt GetScreenPoint();
    /// Whether it has child views; these may have native views even when it has none.
    virtual bool hasViewsBelow() const { return false; }
    /// Whether it paints the views below that have no native view.
    virtual bool paintsChildren() const { return false; }
    void redrawSelf(bool unused = false);
    void invalidate();
    void preferenceChanged(View* unusedView, bool unused1, bool unused2, bool unused3);
    /// Scrolls what is around the view as little as needed for a part of its native view to be seen.
    void bringIntoSight(const CGRect& part);
    /// Scrolls the page so that the view stays above a keyboard of that height.
    void ensureShow(int keyboardHeight);

    // Marks for the next layout.
    /// With true the blocks above learn that one of their children needs layout.
    void setIsNeedLayout(bool isNeeded);
    void setIsNeedLayoutSubViews(bool isNeeded) { needsChildLayout_ = isNeeded; }
    bool getIsNeedLayout() const { return needsLayout_; }
    bool getIsNeedLayoutSubViews() const { return needsChildLayout_; }
    bool isSomeChildNeedLayout() const { return someChildNeedsLayout_; }
    /// Marks the view; withChildren has all its children laid out again too.
    void markForLayout(bool withChildren);
    void clearLayoutMarks() { needsLayout_ = needsChildLayout_ = someChildNeedsLayout_ = false; }

    // The tree above.
    /// Whether neither the view nor one above it is hidden; refreshes the visible flag.
    bool getVisible();
    /// The nearest body, left or right container above.
    JRef<View*> getIsCurrentViewInBodyOrLeftOrRightContainer() const;
    /// The nearest of these above, or of header, footer, fix and dialog.
    JRef<View*> getIsCurrentViewInTopContainer() const;
    /// When a list holds this view: that list shows the row again.
    void tryReloadIfParentsContainsListview();
    /// A list shows the row again, its child that holds the changed view, and answers true.
    virtual bool reloadRow(View* /*row*/) { return false; }

    // Links.
    /// A link resolved against the page, with its kind before it ("download:...") when it is no page.
    JRef<String*> getPath(const JRef<String*>& link, const JRef<String*>& kind);
    JRef<String*> getPath(const JRef<AttributeSet*>& from, int attributeId, const char* defaultLink);
    static bool isNormalUrlRequest(const JRef<String*>& path, const JRef<String*>& kind);
    /// Opens a link of this view: a context menu, a script, a page, a download ... True when something
    /// opened.
    bool openLink(const JRef<String*>& link, const JRef<String*>& target,
                  const JRef<String*>& kind = nullptr);
    bool execLongClick();

    // Images.
    JRef<ImageExt*> getJImage(const char* path, bool isAbsolute);
    static JRef<ImageExt*> getJImageFromBundle(const std::string& imageName);
    /// "none" empties the slot; an image that isn't there is replaced by the one of the bundle.
    void setImageWithImageName(const JRef<String*>& imageName, JRef<ImageExt*>& slot,
                               const std::string& bundleName);
    void setImageWithImageNameAndDefaultImage(const JRef<String*>& imageName, JRef<ImageExt*>& slot,
                                              const JRef<ImageExt*>& defaultImage);
    void checkAndDraw(JRef<ImageExt*> image, Graphics* graphics, const RectExt& into, const char* path);
    /// Four numbers: top left bottom right.
    static bool getPoint9Area(const JRef<String*>& text, Point9Area& area);
    static std::shared_ptr<UIImage> getPoint9ImageWithOriImage(const std::shared_ptr<UIImage>& image,
                                                               const Point9Area& area);

    // Style.
    JRef<String*> getCssClassName() const;
    void setCssClassName(const JRef<String*>& classNames);
    /// Takes background colour, font and text colour of the style into the fields.
    void getCSSValue();
    JRef<Font*> getCSSFont();
    unsigned getCSSFontColor(unsigned defaultColor);
    unsigned getCSSBGColor(unsigned defaultColor);
    JRef<ImageExt*> getCSSBGImage();
    /// An image that the style names, stretched later as "background-fillmode" says.
    JRef<ImageExt*> getStyleImage(const JRef<String*>& path);
    /// How text in this view looks: its own text properties, else those of the blocks above.
    const TextStyle& textStyle() const;
    /// The font and colour that follow from it, for texts that the view paints itself.
    JRef<Font*> textFont() const;
    unsigned textColor() const;
    JRef<Font*> getFontByStyle(const JRef<String*>& inlineStyle, unsigned& color);
    int getFontSize(const JRef<String*>& text, int defaultSize);
    static bool getAttrBoolValue(const JRef<String*>& text);
    /// "height"; a percentage is taken of base, or of the nearest body or side container when base is not
    /// set.
    int getStyleHeight(int base) const;
    /// Paddings of 0 or more of the style replace the view's; percentages are of the parent's width.
    void getPadding();
    /// Caps the corner radius at half the smaller side.
    void setBorderRadius();
    bool isPersistNormal() const { return persistNormal; }
    bool isDisplayed() const { return style.getDisplay(DisplayBlock) != DisplayNone; }
    bool isHidden() const { return style.getVisibility(VisibilityInherit) == VisibilityHidden; }

  protected:
    /// Page sheet, inline and landscape styles into styleMap, then everything into style.
    virtual void applyPageStyle();
    /// Lays the skin of a control type under the page's style; for loadSkinStyle of containers.
    void copySkinStyle(int controlType);
    /// Whether the element has a "landclass" or "landstyle".
    bool hasLandscapeStyle() const;
    /// Computes the style anew, keeping what scripts have set.
    void restyle();
    /// Removes the native view for good; it sends no more events.
    void releaseSysView();
    void leaveRegisters();

  private:
    struct Attachment {
        const std::type_info* type;
        std::shared_ptr<void> object;
    };
    void* attachmentOfType(const std::type_info& type) const;
    int handleLiftedPen(PenUpEvent& event);
    bool passesTouchOn() const { return pressedPart_ == NoPart || pressedPart_ == LookOnlyPart; }
    void setPressedPart(int part);

    /// Shared by the views of one document.
    struct Origin;

    // A page has tens of thousands of views: the order of the fields leaves no gaps.
    bool needsLayout_ : 1 = true;
    bool needsChildLayout_ : 1 = true;      // all children, whether marked or not
    bool someChildNeedsLayout_ : 1 = true;  // a view below is marked
    bool isRegistered_ : 1 = false;         // with the page, and so part of it
    int pressedPart_ = DeadPart;  // what partAt said when the finger went down; DeadPart without one
    std::forward_list<Attachment> attachments_;
    JRef<Origin*> origin_;
    JRef<String*> registeredId_;
    mutable const TextStyle* textStyle_ = nullptr;
    mutable unsigned textStyleChange_ = 0;  // the TextStyle::changes() that textStyle_ belongs to
};
