// What native views tell pages and page views: touches, drawing, scrolling, typing. Such an event lives on
// its sender's stack for one call of handleEvent or handleUIEvent and never travels through the queue.
#pragma once

#include <optional>
#include <string>

#include "event/EventObj.h"
#include "event/EventTypeId.h"
#include "os/base/String.h"
#include "os/graphics/Geometry.h"
#include "platform/base/WeakRef.h"

class Graphics;
class HtmlPage;
class ImageExt;
class UIImageViewBridge;
class UIScrollView;
class UIView;
class View;

/// A touch at a point of the native view that it happened on.
class PenEvent : public EventObj {
  public:
    PenEvent(int type, int px, int py, UIView* from = nullptr) : EventObj(type), x(px), y(py), source(from) {}
    int x;
    int y;
    UIView* source;
};
class PenDownEvent : public PenEvent {
  public:
    PenDownEvent(int px, int py, UIView* from = nullptr) : PenEvent(EventPenDown, px, py, from) {}
};
class PenUpEvent : public PenEvent {
  public:
    PenUpEvent(int px, int py, UIView* from = nullptr) : PenEvent(EventPenUp, px, py, from) {}
};
class PenLongTouchEvent : public PenEvent {
  public:
    PenLongTouchEvent(int px, int py, UIView* from = nullptr) : PenEvent(EventPenLongTouch, px, py, from) {}
};
class touchCancellEvent : public EventObj {
  public:
    touchCancellEvent() : EventObj(EventTouchCancel) {}
};
/// Which view lies under a point.
class HitTestEvent : public PenEvent {
  public:
    HitTestEvent(int px, int py) : PenEvent(EventHitTest, px, py) {}
};
/// A pinch.
class ScaleEvent : public EventObj {
  public:
    explicit ScaleEvent(double factor) : EventObj(EventScale), scale(factor) {}
    double scale;
};

/// Paints into the graphics; only what meets the clip rectangle needs painting.
class DrawEvent : public EventObj {
  public:
    DrawEvent(Graphics* to, const RectExt& clip, UIView* from = nullptr)
        : EventObj(EventDraw),
          clipX(clip.x),
          clipY(clip.y),
          clipWidth(clip.width),
          clipHeight(clip.height),
          graphics(to),
          sender(from) {}
    RectExt clipRect() const { return {clipX, clipY, clipWidth, clipHeight}; }
    int clipX;
    int clipY;
    int clipWidth;
    int clipHeight;
    Graphics* graphics;
    UIView* sender;
};

class ScrollEvent : public EventObj {
  public:
    ScrollEvent(UIScrollView* view, bool ended, bool resting)
        : EventObj(EventScroll), scrollView(view), dragEnded(ended), atRest(resting) {}
    UIScrollView* scrollView;
    bool dragEnded;  // the finger has left
    bool atRest;     // nothing slides on
};
class ScrollBeginEvent : public EventObj {
  public:
    explicit ScrollBeginEvent(UIScrollView* view) : EventObj(EventScrollBegin), scrollView(view) {}
    UIScrollView* scrollView;
};

class EditorFinishEvent : public EventObj {
  public:
    explicit EditorFinishEvent(std::optional<std::string> value)
        : EventObj(EventEditorFinish), text(std::move(value)) {}
    std::optional<std::string> text;
};
class TextChangeEvent : public EventObj {
  public:
    explicit TextChangeEvent(const JRef<String*>& value, bool fromList = false)
        : EventObj(EventTextChange), text(value), pickedFromList(fromList) {}
    JRef<String*> text;
    bool pickedFromList;
};
class KeyboardShowEvent : public EventObj {
  public:
    explicit KeyboardShowEvent(int keyboardHeight) : EventObj(EventKeyboardShow), height(keyboardHeight) {}
    int height;  // pixels
};
class KeyBoardReturnEvent : public EventObj {
  public:
    KeyBoardReturnEvent() : EventObj(EventKeyBoardReturn) {}
};

/// Somebody chose from a pop-up.
class PopupFinishEvent : public EventObj {
  public:
    explicit PopupFinishEvent(const JRef<Object*>& chosen = nullptr)
        : EventObj(EventPopupFinish), value(chosen) {}
    JRef<Object*> value;  // most senders put an Integer with the index here
    WeakRef<HtmlPage> page;
    WeakRef<View> sourceView;
};

/// A picture of the network has come, or won't.
class NetWorkImageShowFinishedEvent : public EventObj {
  public:
    explicit NetWorkImageShowFinishedEvent(UIImageViewBridge* loader = nullptr, bool hasFailed = false)
        : EventObj(EventNetWorkImageShowFinished), source(loader), failed(hasFailed) {}
    UIImageViewBridge* source;  // holds the picture
    bool failed;
};

/// A photo or film was taken or picked for a view.
class PickerImageEvent : public EventObj {
  public:
    PickerImageEvent() : EventObj(EventPickerImage) {}
    JRef<Object*> image;  // an ImageExt; none for a film
    int pickerType = 0;
    JRef<String*> filePath;  // of a film
};
