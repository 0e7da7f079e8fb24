// Screens of the device that pages and scripts open by a single call.
#pragma once

class ArrayList;
class HtmlPage;
class View;

namespace Utils {

/// Opens the camera or the album for a view. Type and quality as in kestViewController::startImagePicker.
void startPickerImageFromCamera(View* view, HtmlPage* asker, int type, int quality);
/// Opens the screen that shares the client's files over Wi-Fi.
void startWifiServer();
/// Opens the list of contacts, unless it is open.
void showPeoplePicker();
/// Shows the client's download address as a code, or tells the user that there is none.
void shareClientToFriends();
/// Opens the store of native apps.
void openNativeStore();
/// Lists the native apps (NApplicationInfo) that the server recommends for a file.
void showRecommendedApps(const ArrayList& apps);

}  // namespace Utils
