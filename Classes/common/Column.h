// Views one below the other, each as wide as the column and as high as it asks to be. Hidden views leave no
// gap. Screens are put together from columns, so no text in any language needs a frame of its own.
#pragma once

#include "platform/views/UIView.h"

class Column : public UIView {
  public:
    explicit Column(CGFloat gap = 0, const UIEdgeInsets& padding = {}) : gap_(gap), padding_(padding) {}

    template <class View>
    std::shared_ptr<View> add(std::shared_ptr<View> view) {
        append(view);
        return view;
    }
    /// Makes a view and adds it.
    template <class View, class... Arguments>
    std::shared_ptr<View> make(Arguments&&... arguments) {
        return add(std::make_shared<View>(std::forward<Arguments>(arguments)...));
    }
    /// The view keeps its own width and stands in the middle.
    void addCentred(const std::shared_ptr<UIView>& view);
    void addSpace(CGFloat height);
    /// This one of its views takes the height that the others leave.
    void setFilling(const std::shared_ptr<UIView>& view);
    void setPadding(const UIEdgeInsets& padding);
    /// Shows or hides a view of any column, and lets all around it follow.
    static void show(UIView& view, bool shows);

    CGSize sizeThatFits(CGSize available) const override;
    void layoutSubviews() override;

  private:
    void append(const std::shared_ptr<UIView>& view);

    CGFloat gap_;
    UIEdgeInsets padding_;
    std::weak_ptr<UIView> filling_;
    std::vector<std::weak_ptr<UIView>> centred_;
};
