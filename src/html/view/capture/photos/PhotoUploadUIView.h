// The strip of a photo upload view: one photo at a time, a button in its corner that deletes it, and a mark
// for each photo along the bottom.
#pragma once

#include "platform/views/UIView.h"

class PhotoPager;
class PhotoUploadView;
class UIButton;
class UIImageView;

class PhotoUploadUIView : public UIView {
  public:
    struct Marks {
        enum Type { None, Round, Square } type = None;
        UIColor selectColor;
        UIColor normalColor;
    };

    explicit PhotoUploadUIView(PhotoUploadView& owner);

    void setMarks(const Marks& marks);
    /// Whether a picture tells what an empty strip is for.
    void setShowsTipImage(bool shows);
    void show(const std::vector<std::string>& paths, int index, bool canDelete);
    int getCurrentImageIndex() const { return index_; }

    void layoutSubviews() override;

  private:
    void drawOver(const CGRect& dirty, CGContext& context) override;

    std::shared_ptr<PhotoPager> pager_;
    std::shared_ptr<UIImageView> tip_;
    std::shared_ptr<UIButton> deleteButton_;
    Marks marks_;
    int count_ = 0;
    int index_ = 0;
    bool showsTip_ = false;
};
