// What commands, scripts and screens do with apps and pages by a single call.
#pragma once

#include "html/HtmlPage.h"

namespace Utils {

/// Opens an installed app, whose pages find the texts as string sessions; tells the user when it isn't there
/// or doesn't open.
bool openApp(const JRef<String*>& appId, const JRef<String*>& askingPage = nullptr,
             const JRef<HashMap*>& sessions = nullptr);
/// Closes an app that is open, and tells the server.
void closeApp(const JRef<String*>& appId);
/// Offers the file that a link of the page names to other programs, "push:name" being a file of the page's
/// message. Any other link is opened as an address.
void openFileOrAddress(const JRef<String*>& link, HtmlPage* page);
void refreshHomePage();
/// Deletes the stored push messages of an app.
void countermandPush(const JRef<String*>& appId);
/// An open page by the id of its app and its own id; none when it isn't open.
JRef<HtmlPage*> getPageById(const JRef<String*>& windowId, const JRef<String*>& pageId);
/// The page on top of the app whose page asks; without one, of the app in front.
JRef<HtmlPage*> topPageFor(const HtmlPage* caller);
/// Slides the panel for a "time" or a date up over the page; its choice goes to the caller.
void showTimePanelView(const HtmlPage& page, const JRef<String*>& kind, View* caller,
                       const JRef<String*>& value, const JRef<String*>& format);

}  // namespace Utils
