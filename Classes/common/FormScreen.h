// A screen with fields to fill in: "Save" in the title bar, and the return key of any field, call
// rightBarButtonItemDown.
#pragma once

#include "Classes/common/ClientViewController.h"
#include "platform/controls/UITextField.h"

class Form;

class FormScreen : public ClientViewController, public UITextFieldDelegate {
  public:
    /// For a panel that keeps its screens and that the user has closed: the forms among them show what is in
    /// force when they come again, whatever was typed.
    static void abandon(const auto& screens) {
        for (const auto& screen : screens)
            if (auto* form = dynamic_cast<FormScreen*>(screen.get())) form->isAbandoned_ = true;
    }

  protected:
    std::shared_ptr<Form> makeForm(const std::string& title);
    std::shared_ptr<UITextField> addField(Column& card, const std::string& caption, const std::string& text,
                                          const std::string& placeholder = {});

    bool isAbandoned_ = false;

  private:
    void textFieldDidBeginEditing(UITextField& field) override;
    bool textFieldShouldReturn(UITextField& field) override;
};
