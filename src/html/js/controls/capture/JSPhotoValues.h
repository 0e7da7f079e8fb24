// The user's photos for page scripts: "photoUpLoad" is the view of a form, "ImageChoice" picks some from the
// album, and "Photo" stands for one photo of an album view.
#pragma once

#include "html/js/engine/ScriptClass.h"
#include "html/view/capture/photos/PhotoCollection.h"

struct JSPhotoUpLoadValue {
    static const ScriptClass photoUpLoadClass_;
};

/// Its native object is a PhotoInfo.
struct JSPhotoValue {
    static const ScriptClass photoClass_;
};

class JSImageChoiceValue : public Object {
  public:
    /// Opens the album. The photos of an earlier start are chosen already.
    void start(HtmlPage& page);

    int width = PhotoCollection::defaultWidth();
    int number = PhotoCollection::DefaultMaximum;
    JRef<String*> path = new String;  // a link to the folder in which each start makes its own
    ScriptObject callback;
    JRef<String*> callbackText = new String;
    const std::shared_ptr<PhotoCollection> photos = std::make_shared<PhotoCollection>();

    static const ScriptClass imageChoiceClass_;
};
