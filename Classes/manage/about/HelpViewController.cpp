#include "Classes/manage/about/HelpViewController.h"

#include "Classes/common/Form.h"
#include "Classes/common/Look.h"

void HelpViewController::viewDidLoad() {
    setTitle(NSLocalizedString("pages.help"));
    const auto form = makeBody<Form>();
    for (const std::string topic : {"pages.help.server", "pages.help.apps", "pages.help.downloads"}) {
        const auto card = form->addCard({}, Card::Kind::Text);
        card->add(Look::label(Look::Text::Strong, NSLocalizedString(topic), 0));
        card->add(Look::label(Look::Text::Detail, NSLocalizedString(topic + ".text"), 0));
    }
}
