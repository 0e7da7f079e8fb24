// What a page asks of some of its views without knowing their classes. A view that plays such a role derives
// from it beside View.
#pragma once

#include "html/view/core/View.h"

/// A toggle: shows or hides another view, and keeps to the rules of its group.
class ToggleRole {
  public:
    /// The id of the view that it shows and hides; empty without one.
    virtual JRef<String*> getBindId() = 0;
    virtual JRef<String*> getGroupId() = 0;
    virtual void setBindView(const JRef<View*>& view) = 0;
    virtual bool isSelected() = 0;
    virtual void setSelected(bool selected, bool byUser) = 0;
    /// 0: at most one of the group is selected.
    virtual int getShowType() = 0;
    virtual void setShowType(int type) = 0;

  protected:
    ~ToggleRole() = default;
};

/// A text control that may ask for the input focus when its page starts.
class StartFocusRole {
  public:
    virtual bool isNeedShowFocus() = 0;
    virtual void setShowFocus() = 0;
    /// Runs "onchange" in the middle of an edit, and at its end only for what has been typed since.
    virtual void tellChange() = 0;

  protected:
    ~StartFocusRole() = default;
};

/// A form.
class FormRole {
  public:
    /// What it would submit now.
    virtual JRef<LinkerHashMap*> getPostParams() = 0;

  protected:
    ~FormRole() = default;
};

/// A control that a tap on its label changes.
class LabelledRole {
  public:
    virtual void labelTapped() = 0;

  protected:
    ~LabelledRole() = default;
};

/// A list whose options scripts change without its elements.
class OptionsRole {
  public:
    /// The options as markup.
    virtual JRef<String*> getInnerHtml() const = 0;

  protected:
    ~OptionsRole() = default;
};

/// An embedded web page, which forgets its session while another page is shown.
class BrowserRole {
  public:
    virtual void initcookie() = 0;
    /// The user has touched it or typed in it, of which the page around it hears nothing.
    virtual bool hasInput() const = 0;

  protected:
    ~BrowserRole() = default;
};

/// A view with several parts, such as the icons of a title bar or the items of a list: menus open beside the
/// one that was tapped.
class TappedPartRole {
  public:
    /// Within the view; the whole view when no part counts.
    virtual RectExt tappedPart() = 0;

  protected:
    ~TappedPartRole() = default;
};

/// The view of the toast page: a short message that goes by itself.
class ToastRole {
  public:
    /// The style says where it stands; the time is in milliseconds.
    virtual void prepare(const JRef<String*>& text, int duration, const JRef<String*>& style) = 0;
    /// For another message while one is shown: the usual look, place and time.
    virtual void startAnew() = 0;
    virtual void show() = 0;
    virtual void stopToastTimer() = 0;
    virtual bool isShowing() = 0;
    virtual void setShowing(bool showing) = 0;

  protected:
    ~ToastRole() = default;
};
