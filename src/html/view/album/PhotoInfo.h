// One photo of an album, shared between the album and the script objects that stand for it.
#pragma once

#include "html/view/core/View.h"

class PhotoInfo : public Object {
  public:
    JRef<String*> photoId = new String;
    JRef<String*> src = new String;  // the address of the full picture
    WeakRef<View> album;             // that shows it, if any

    /// The address of its thumbnail.
    const JRef<String*>& getIcon() const { return icon_; }
    void setIcon(const JRef<String*>& icon) { show(icon_, icon); }
    const JRef<String*>& getCaption() const { return caption_; }
    void setCaption(const JRef<String*>& caption) { show(caption_, caption); }

  private:
    void show(JRef<String*>& field, const JRef<String*>& text) {
        field = text;
        if (album) album->redrawSelf();
    }

    JRef<String*> icon_ = new String;
    JRef<String*> caption_ = new String;
};
