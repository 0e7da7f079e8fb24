// A phone on its own screens beside the demo server, used as a person would: by the words that it shows.
#pragma once

#include <unistd.h>

#include "logic/LogicClient.h"
#include "os/db/DataBase.h"
#include "platform/device/NSBundle.h"

class PhoneClient : public LogicClient {
  public:
    /// On the start screen.
    void launchConnected(LaunchArguments options = {}) {
        options.server = options.demoServer = server.address();
        launch(options);
        settle();
    }
    /// Taps one thing after the other, each with time for what it starts.
    void go(std::initializer_list<const char*> words) {
        for (const char* word : words) {
            tap(word);
            if (HasFatalFailure()) return;
            settle();
        }
    }
    void touch(int x, int y) {
        command(R"({"do":"tap","x":)" + std::to_string(x) + ",\"y\":" + std::to_string(y) + "}");
    }
    /// For what a slow server brings by and by.
    bool comes(const std::function<bool()>& isThere) {
        for (int i = 0; i < 3000 && !isThere(); ++i) {
            usleep(10000);
            wait(10);
        }
        return isThere();
    }
    /// Replaces the text of the field with that caption.
    void fill(const std::string& caption, const std::string& text) {
        tap(caption);
        command(R"({"do":"key","name":"SelectAll"})");
        command(R"({"do":"type","text":")" + text + "\"}");
    }
    static testing::AssertionResult shows(const std::string& text) {
        const std::string painted = paintedTexts();
        return testing::AssertionResult(painted.find(text) != std::string::npos) << painted;
    }
    /// An app of one page, which reads "Inside NAME".
    static void addApp(const std::string& name, const std::string& version = "1.0",
                       const std::string& more = "") {
        const std::string id = newString(name)->toLowerCase()->str();
        write("apps/" + id + "/config.xml", "<config clientversion=\"5\"><appid>" + id + "</appid><appname>" +
                                                name + "</appname><version>" + version +
                                                "</version><homepage src=\"res:index.xhtml\"/>" + more +
                                                "</config>");
        write("apps/" + id + "/index.xhtml",
              "<html><head><title show=\"false\"/></head><body><div href=\"script:close\">Inside " + name +
                  "</div></body></html>");
    }
    static void removeShippedApps() {
        for (const char* app : {"gallery", "postcards", "tea"})
            NSFileManager::removeItem(file(std::string("apps/") + app + "@lumenwise"));
    }
    /// An entry of the settings file, for the next launch.
    static void configure(const char* key, const std::string& value) {
        const std::string path = file("data/sys/kestsetting.plist");
        PropertyList stored = PropertyList::readDictionary(path);
        stored.set(key, value);
        stored.write(path);
    }
    static std::string stored(const char* key) {
        return PropertyList::readDictionary(file("data/sys/kestsetting.plist"))[key].text();
    }
    static void addMessage(const std::string& docId, const std::string& title) {
        DataBase store;
        ASSERT_TRUE(store.open(newString("pushdata.db"), true));
        store.executeUpdate(newString(
            "create table if not exists pushmessage(rid integer primary key autoincrement, docid text, title "
            "text, "
            "appid text, hasattach int, nextaction text, updatetime text, isgetattach int, channelid text, "
            "isread int, identifier text, operator text, parameter text)"));
        store.executeUpdate(
            newString(
                "insert into pushmessage(docid, title, appid, hasattach, nextaction, updatetime, isread) "
                "values(?, ?, 'a@b', 0, 'main.xhtml', '2013-05-07 09:05:00', 0)"),
            {newString(docId), newString(title)});
    }
};
