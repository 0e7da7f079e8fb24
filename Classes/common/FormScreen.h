// A screen with fields to fill in: "Save" in the title bar, and the return key of any field, call
// rightBarButtonItemDown.
#pragma once

#include "Classes/common/ClientViewController.h"
#include "platform/controls/UITextField.h"

class Form;

class FormScreen : public ClientViewController, public UITextFieldDelegate {
  protected:
    std::shared_ptr<Form> makeForm(const std::string& title);
    std::shared_ptr<UITextField> addField(Column& card, const std::string& caption, const std::string& text,
                                          const std::string& placeholder = {});

  private:
    void textFieldDidBeginEditing(UITextField& field) override;
    bool textFieldShouldReturn(UITextField& field) override;
};
