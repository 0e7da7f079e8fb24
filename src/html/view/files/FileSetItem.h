// One attachment of a file set, and what can be done with it.
#pragma once

#include <string>

#include "os/base/ArrayList.h"
#include "os/base/String.h"
#include "os/graphics/Geometry.h"
#include "platform/base/WeakRef.h"

class Element;
class HtmlPage;
class View;

class FileSetItem : public Object {
  public:
    FileSetItem(View& set, const Element& element);

    void setText(const JRef<String*>& name);
    /// Adds an Option for each action that `options` allows.
    void addActions(const HtmlPage& page, ArrayList& into) const;

    WeakRef<View> owner;
    JRef<String*> id;
    JRef<String*> text;  // the file's name
    JRef<String*> href;
    /// A digit for each of download, preview, open, sign and view signatures; 1 allows it.
    JRef<String*> options;
    JRef<String*> signStyle;
    std::string type;  // an extension, for the icon
    RectExt rect;      // within the set

  private:
    std::string givenType_;  // by the markup
};
