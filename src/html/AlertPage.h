// The box that tells or asks the user something: a title, the message, one button or two. It also runs
// what the user chose: functions of a script, links, or a form submission that the server prepared.
#pragma once

#include "event/Alerts.h"
#include "html/HtmlPage.h"
#include "platform/dialogs/DialogBox.h"

class JsCallBack;
class StyledAlertView;

class AlertPage : public HtmlPage {
  public:
    /// For an alert of the client, in the looks of the current app.
    AlertPage();
    explicit AlertPage(const JRef<String*>& app);
    ~AlertPage() override;

    /// "alert", "alarm", "error", "ask" in any case; anything else is a plain alert.
    static AlertType getAlertType(const JRef<String*>& text);

    AlertType alertType = AlertPlain;
    JRef<String*> title = newString("");
    JRef<String*> message = newString("");
    ArrayList nextActions;                  // of AttributeLink: what OK follows, in order
    JRef<AttributeLink*> cancelLink;        // what Cancel follows
    JRef<String*> askerId = newString("");  // the uniqueId of the page that a server answers with this
    bool needShow = true;                   // false: the actions run at once, nothing is shown
    JRef<String*> method = newString("");
    JRef<LinkerHashMap*> formValues = new LinkerHashMap();  // submitted by OK when there are any
    JRef<JsCallBack*> callBack;
    bool isRead = false;  // one of its buttons was tapped
    AlertAnswer answer;   // takes what the buttons do in place of callback and actions

    bool loadFromHtmlDom(const JRef<HtmlDocument*>& parsed, bool onlyIfDeclared) override;
    int handleEvent(EventObj& event) override;
    int handleLinkOpen(const JRef<AttributeLink*>& link, View* view, bool fromView) override;
    /// Colours, fonts and button looks from the app's skin of alerts.
    virtual void loadSkinStyle();

    void layout();
    void layout(bool createViews) override;
    /// Builds the native views; again after the device was turned.
    void createAlertPageView();
    /// Shows the box on the next turn of the run loop, when its creator is done with it.
    void show();
    /// Submits the form values, or follows the next actions.
    void executeNextActions(bool unused);
    /// Who asks a server for what follows. The answer comes when the alert has closed: if it is to take a
    /// page's place, that is the one which the alert answers, such as a form that has been sent.
    JRef<String*> idOfAsker(char target) const;

  private:
    void submitForm();
    DialogBox::Button button(const char* textKey, const char* command);

    DialogLook look_;
    bool skinLoaded_ = false;
    bool okFirst_ = true;
    std::shared_ptr<StyledAlertView> alertView_;
};
