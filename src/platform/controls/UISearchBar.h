// A field with a magnifying glass for what the user looks for, and beside it a way to give up.
#pragma once

#include "platform/controls/UITextField.h"

class UIButton;
class UISearchBar;

class UISearchBarDelegate {
  public:
    virtual void searchBarTextDidBeginEditing(UISearchBar&) {}
    virtual void searchBarTextDidChange(UISearchBar&, const std::string& /*text*/) {}
    virtual void searchBarSearchButtonClicked(UISearchBar&) {}
    virtual void searchBarCancelButtonClicked(UISearchBar&) {}

  protected:
    ~UISearchBarDelegate() = default;
};

class UISearchBar : public UIView, public UITextFieldDelegate {
  public:
    explicit UISearchBar(const CGRect& frame = {});

    void setDelegate(WeakRef<UISearchBarDelegate> delegate) { delegate_ = delegate; }
    const std::string& text() const { return field_->text(); }
    void setText(const std::string& text);
    void setPlaceholder(const std::string& placeholder) { field_->setPlaceholder(placeholder); }
    void setShowsCancelButton(bool shows);

    bool becomeFirstResponder() override { return field_->becomeFirstResponder(); }
    bool resignFirstResponder() override { return field_->resignFirstResponder(); }
    void layoutSubviews() override;
    void drawRect(const CGRect& dirty, CGContext& context) override;

  private:
    void textFieldDidBeginEditing(UITextField&) override;
    bool textFieldShouldChangeCharactersInRange(UITextField&, NSRange, const std::string&) override;
    bool textFieldShouldReturn(UITextField&) override;
    /// The field asks before it changes, so the delegate is told on the next turn.
    bool reportChangeSoon();
    CGRect well() const;

    WeakRef<UISearchBarDelegate> delegate_;
    std::shared_ptr<UITextField> field_;
    std::shared_ptr<UIButton> cancel_;
    std::string reported_;  // the text that the delegate knows
};
