// One photo of an album, shared between the album and the script objects that stand for it.
#pragma once

#include "html/view/core/View.h"

class PhotoInfo : public Object {
  public:
    JRef<String*> photoId = new String;
    JRef<String*> icon = new String;  // the address of its thumbnail
    JRef<String*> src = new String;   // the address of the full picture
    WeakRef<View> album;              // that shows it, if any

    const JRef<String*>& getCaption() const { return caption_; }
    void setCaption(const JRef<String*>& caption) {
        caption_ = caption;
        if (album) album->redrawSelf();
    }

  private:
    JRef<String*> caption_ = new String;
};
