// Choices that slide up from the bottom of a view, in its middle if it is wide. A tap beside them counts as
// the cancel button.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

class UIButton;
class UIView;

class UIActionSheet : public std::enable_shared_from_this<UIActionSheet> {
  public:
    using Clicked = std::function<void(int buttonIndex)>;
    /// What slides up from the bottom is no wider than this, however wide the screen.
    static constexpr double Widest = 480;
    /// Indexes count the destructive button, the others, then the cancel button; empty titles have none.
    UIActionSheet(const std::string& title, Clicked clicked, const std::string& cancelButtonTitle,
                  const std::string& destructiveButtonTitle,
                  const std::vector<std::string>& otherButtonTitles);
    virtual ~UIActionSheet();

    int addButtonWithTitle(const std::string& title);
    int cancelButtonIndex() const { return cancelIndex_; }
    int numberOfButtons() const { return static_cast<int>(buttons_.size()); }
    /// The sheet keeps itself until it is answered.
    void showInView(const std::shared_ptr<UIView>& view);
    void dismissWithClickedButtonIndex(int index, bool animated);
    bool isVisible() const { return layer_ != nullptr; }

  protected:
    /// A button in its looks; the sheet gives it title, place and action.
    virtual std::shared_ptr<UIButton> makeButton(int index);

  private:
    class Stage;
    void build(UIView& view);
    std::string title_;
    std::vector<std::string> buttons_;
    Clicked clicked_;
    int cancelIndex_ = -1;
    int destructiveIndex_ = -1;
    std::shared_ptr<Stage> layer_;
    std::shared_ptr<UIActionSheet> kept_;  // itself, until it is answered
};
