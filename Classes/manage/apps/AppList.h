// The records of apps as the native screens hold them, and what all of them show of one.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "os/global/AppState.h"

class UIImage;
class UIImageView;

using AppRecords = std::vector<JRef<AppDataInfo*>>;

namespace AppList {

/// Those of the network setting in force. The client's own home app is none of them.
AppRecords installed();
/// These with how they stand against the server's, and then the apps that the server offers besides.
AppRecords known();
/// Whether the server has said what it offers.
bool isServerKnown();
/// Tells the user when that fails.
void open(const AppDataInfo& app);
/// With the mark before it, unless the app has written one itself; empty without a version.
std::string version(const AppDataInfo& app, const std::string& mark);
/// The picture in that file, or none.
std::shared_ptr<UIImage> picture(const JRef<String*>& path);
/// The app's logo, or the client's stand-in.
std::shared_ptr<UIImage> logo(const AppDataInfo& app);
std::shared_ptr<UIImageView> logoView();
/// The palette's colour for the app's state.
unsigned stateColor(const AppDataInfo& app);

/// What can be done to an app: a word and the command behind it.
struct Action {
    std::string title, command;
};
/// Install, update or synchronise; without a command for an app that needs none of them.
Action mainAction(const AppDataInfo& app);
Action removal(const AppDataInfo& app);

}  // namespace AppList
