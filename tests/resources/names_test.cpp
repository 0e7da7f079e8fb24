// Texts and pictures that the sources ask for by name: a missing one would only show as a blank on the
// screen.
#include <gtest/gtest.h>

#include <filesystem>
#include <map>
#include <set>

#include "os/net/SettingField.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSRegularExpression.h"
#include "platform/graphics/UIImage.h"
#include "support/SourceFolder.h"

namespace {

namespace fs = std::filesystem;

/// What the expression's first group finds in the files below a folder, each with a file that holds it.
std::map<std::string, std::string> find(const std::string& folder, const char* type, const char* expression) {
    std::map<std::string, std::string> found;
    const auto pattern = NSRegularExpression::create(expression);
    for (const auto& entry : fs::recursive_directory_iterator(sourcePath(folder))) {
        if (entry.path().extension() != type) continue;
        for (const auto& match : pattern->matches(NSFileManager::readFile(entry.path()).view()))
            found.emplace(match.groups[1], entry.path().filename());
    }
    return found;
}

std::map<std::string, std::string> inSources(const char* expression) {
    auto found = find("/src", ".cpp", expression);
    found.merge(find("/Classes", ".cpp", expression));
    return found;
}

std::set<std::string> keysOf(const std::string& language) {
    std::set<std::string> keys;
    for (const auto& [key, file] :
         find("/resources/texts/" + language, ".strings", R"re((?:^|\n)"([^"]+)" *=)re"))
        keys.insert(key);
    return keys;
}

TEST(Names, EveryTextIsThereInAllLanguages) {
    const std::set<std::string> english = keysOf("en");
    ASSERT_GT(english.size(), 50U);
    for (const std::string& language : NSBundle::mainBundle().contentsOfFolder("texts"))
        EXPECT_EQ(english, keysOf(language)) << language;
    std::set<std::string> topics;
    for (const std::string& key : english) topics.insert(key.substr(0, key.find('.')));
    auto asked = inSources(
        R"re((?:getResVal|NSLocalizedString|localizedStringForKey)\((?:std::string\()?"([^"]+)")re");
    // Many are passed on by variables: what looks like a key of a known topic is one.
    for (const auto& [key, file] : inSources(R"re("([a-z]+\.[A-Za-z0-9_.]+)")re")) {
        const bool isFile = matchesWhole(key, R"(.*\.(xml|xhtml|plist|png|jpg|js|txt|db|db3|zip|log))");
        if (topics.count(key.substr(0, key.find('.'))) && !isFile) asked.emplace(key, file);
    }
    for (const auto& [key, file] : asked) EXPECT_TRUE(english.count(key)) << key << " in " << file;
}

TEST(Names, EveryPictureIsThere) {
    auto asked = inSources(R"re("bundle:([A-Za-z0-9_]+\.(?:png|jpg))")re");
    asked.merge(inSources(R"re((?:imageNamed|[A-Za-z]*FromBundle)\((?:newString\()?"([^"]+)")re"));
    ASSERT_FALSE(asked.empty());
    for (const auto& [name, file] : asked) EXPECT_TRUE(UIImage::imageNamed(name)) << name << " in " << file;
}

/// What the page doesn't ask for, nobody could change.
TEST(Names, TheSettingsPageHasAFieldForAllThatPeopleType) {
    const NSData page = NSFileManager::readFile(sourcePath("/resources/pages/setconn.xhtml"));
    for (const SettingField& field : SettingField::all()) {
        if (!field.input) continue;
        const std::string name = field.input->name;
        EXPECT_NE(page.view().find("name=\"" + name + "\""), page.view().npos) << field.key;
    }
}

}  // namespace
