// One row of a table: a picture, a title and a second line, or whatever is put into it. Cells that leave the
// screen are used again for other rows.
#pragma once

#include <string>

#include "platform/views/UIView.h"

class UIImageView;
class UILabel;

enum class UITableViewCellStyle { Default = 0, Subtitle = 3 };
enum class UITableViewCellAccessoryType { None = 0, DisclosureIndicator = 1, Checkmark = 3 };
enum class UITableViewCellSelectionStyle { None, Blue, Gray };

class UITableViewCell : public UIView {
  public:
    explicit UITableViewCell(UITableViewCellStyle style = UITableViewCellStyle::Default,
                             const std::string& reuseIdentifier = {});

    const std::string& reuseIdentifier() const { return reuseIdentifier_; }
    /// Called before a used cell is handed out again.
    virtual void prepareForReuse() {}

    // Each is made when it is first asked for.
    const std::shared_ptr<UILabel>& textLabel();
    const std::shared_ptr<UILabel>& detailTextLabel();
    const std::shared_ptr<UIImageView>& imageView();
    /// Holds the three above; what is put into it moves with them.
    const std::shared_ptr<UIView>& contentView();

    void setSelectionStyle(UITableViewCellSelectionStyle style) { selectionStyle_ = style; }
    bool isSelected() const { return selected_; }
    virtual void setSelected(bool selected, bool animated);
    bool isHighlighted() const { return highlighted_; }
    virtual void setHighlighted(bool highlighted, bool animated);
    /// The colour behind title and second line, and the one that it changes to while pressed.
    void setHighlightColor(const UIColor& color) { highlightColor_ = color; }

    /// A sign at the right end; the content makes room for it.
    void setAccessoryType(UITableViewCellAccessoryType type);

    bool isEditing() const { return editing_; }
    virtual void setEditing(bool editing, bool /*animated*/) { editing_ = editing; }
    /// For the table: a button in place of the accessory. Without an action it goes.
    void showDeleteButton(const Weakable* target, std::function<void()> action);
    bool showsDeleteButton() const { return deleteButton_ != nullptr; }

    void layoutSubviews() override;
    void drawRect(const CGRect& dirty, CGContext& context) override;

  private:
    void makeRoomAtRight();
    void drawAccessory(CGContext& context) const;

    UITableViewCellStyle style_;
    UITableViewCellSelectionStyle selectionStyle_ = UITableViewCellSelectionStyle::Blue;
    std::string reuseIdentifier_;
    std::shared_ptr<UIView> contentView_;
    std::shared_ptr<UILabel> textLabel_;
    std::shared_ptr<UILabel> detailTextLabel_;
    std::shared_ptr<UIImageView> imageView_;
    std::shared_ptr<UIView> deleteButton_;
    UITableViewCellAccessoryType accessoryType_ = UITableViewCellAccessoryType::None;
    bool editing_ = false;
    UIColor highlightColor_;
    bool selected_ = false;
    bool highlighted_ = false;
};
