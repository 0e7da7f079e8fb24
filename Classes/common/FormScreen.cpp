#include "Classes/common/FormScreen.h"

#include "Classes/common/Form.h"
#include "Classes/common/Look.h"
#include "Classes/common/Row.h"
#include "os/global/Global.h"

std::shared_ptr<Form> FormScreen::makeForm(const std::string& title) {
    setTitle(title);
    setRightBarItem(NSLocalizedString("common.save"));
    return makeBody<Form>();
}

std::shared_ptr<UITextField> FormScreen::addField(Column& card, const std::string& caption,
                                                  const std::string& text, const std::string& placeholder) {
    const auto field = card.make<FieldRow>(caption, text, placeholder)->field();
    field->setDelegate(this);
    return field;
}

void FormScreen::textFieldDidBeginEditing(UITextField& field) {
    Global::getGlobal()->setUITextFieldView(std::static_pointer_cast<UITextField>(field.shared_from_this()));
}

bool FormScreen::textFieldShouldReturn(UITextField& field) {
    field.resignFirstResponder();
    rightBarButtonItemDown();
    return true;
}
