// The real client, headless, talking to a stand-in server of its own. What it does with an answer is kept as
// a list of short texts.
#pragma once

#include <map>

#include "conn/ConnectDelegate.h"
#include "conn/Http.h"
#include "conn/events/GetImageRspEvent.h"
#include "conn/events/HttpRspEvent.h"
#include "event/EventManager.h"
#include "event/OpenPageEvent.h"
#include "html/AlertPage.h"
#include "html/js/net/AjaxManager.h"
#include "kestclient/KestClientMain.h"
#include "os/global/Global.h"
#include "os/utils/Encodings.h"
#include "platform/device/DeviceRecord.h"
#include "platform/device/NSBundle.h"
#include "platform/loop/RunLoop.h"
#include "server/StandInServer.h"
#include "support/StorageRoot.h"
#include "view/window/WinManagerModule.h"

class ConnectedClient : public StorageRoot, public ConnectDelegate {
  public:
    ConnectedClient() : site(root() + "-site"), server(site) {
        DeviceRecord::current() = DeviceRecord::phone();
        DeviceRecord::current().languages = {"en"};
        DeviceRecord::current().network = DeviceNetwork::WiFi;
        // Keys of a deployment, so that a server can ask for scrambled bodies.
        PropertyList keys;
        std::string bodyKey;
        while (bodyKey.size() < 1024) bodyKey += char('a' + bodyKey.size() % 23);
        keys.set("bodykey", bodyKey);
        keys.set("rsamodulus", std::string(308, '9'));
        NSFileManager::createFolder(site);
        keys.write(site + "/deploymentkeys.plist");
        NSBundle::mainBundle().setExtraFolder(site);
        KestClientMain::getInstance();
        ConnectDelegate::setCurrent(this);
        const JRef<OaSetInfo*> settings = Global::getGlobal()->getOaSetInfo();
        settings->ip_ = newString("127.0.0.1");
        settings->port_ = server.port();
        Http::getInstance()->parametersInitialization();
        settle();
        // Nobody was there when the client asked first; it doesn't ask again in the middle of a test.
        Global::getGlobal()->setIsFirstNetRequest(false);
        server.reset();
        EventManager::getInstance()->setObserver([this](const EventObj& event) { note(event); });
    }
    ~ConnectedClient() override {
        ConnectDelegate::setCurrent(nullptr);
        KestClientMain::release();
        NSBundle::mainBundle().setExtraFolder("");
        NSFileManager::removeItem(site);
    }

    /// Puts a file where the server serves it.
    void serve(const std::string& path, const std::string& content) const {
        const std::string full = site + "/" + path;
        NSFileManager::createFolder(full.substr(0, full.rfind('/')));
        NSFileManager::writeFile(full, content);
    }
    static void settle() { EXPECT_TRUE(RunLoop::main().settle(120)); }

    /// An event for the connection module, filled by the caller and sent at once.
    template <class Fill>
    void ask(int requestType, Fill fill, const char* app = "notes") {
        auto* event = new HttpReqEvent(newString(app), requestType);
        event->background = true;
        fill(*event);
        EventManager::getInstance()->postEvent(ModuleConnect, event);
        settle();
    }
    void ask(int requestType) {
        ask(requestType, [](HttpReqEvent&) {});
    }

    /// What has happened since the last call: events, alerts and calls of the screens.
    std::string happened() {
        ArrayList& alerts = WinManagerModule::instance()->getPopPages();
        for (int i = 0; i < alerts.length(); ++i) {
            const AlertPage& alert = *alerts.at<AlertPage*>(i);
            std::string action;
            if (!alert.nextActions.isEmpty())
                action = " > " + alert.nextActions.at<AttributeLink*>(0)->link->str();
            news += "alert " + alert.message->str() + action + "; ";
        }
        alerts.clear();
        return std::exchange(news, {});
    }

    const std::string site;
    standin::StandInServer server;
    std::string news;
    std::map<std::string, PartialFile> partialFiles;  // by download id

  protected:
    virtual void note(const EventObj& event) {
        if (const auto* page = dynamic_cast<const OpenPageEvent*>(&event))
            news += "page " + page->content->str() + "; ";
        if (const auto* image = dynamic_cast<const GetImageRspEvent*>(&event))
            news += (image->isFileAnswer ? "file " + image->fileText->toString()->str()
                                         : "image " + std::string(image->imageData.view())) +
                    (image->imageFlag ? " gif; " : "; ");
        if (const auto* answer = dynamic_cast<const HttpRspEvent*>(&event))
            news += "answer " + std::to_string(answer->responseEventType) + " " +
                    answer->body->toString()->str() + "; ";
    }
    void processAjaxResponse(HttpRspEvent& event) override { scripts().processAjaxResponse(event); }
    bool processAjaxRsp(HttpRspEvent& event) override { return scripts().processAjaxRsp(event); }
    void processDirectHttpResponse(HttpRspEvent& event) override {
        scripts().processDirectHttpResponse(event);
    }
    void processAjaxInterrupt(int sessionId) override { scripts().processAjaxInterrupt(sessionId); }
    static AjaxManager& scripts() { return *AjaxManager::getInstance(); }
    bool processPreviewResponse(const JRef<PreviewDataInfo*>& page) override {
        news += "preview " + page->url->str() + " " + std::string(page->pageData.view()) + "; ";
        return true;
    }
    void completeImageFetch(const JRef<String*>& key, const NSData& data) override {
        news += "cache " + key->str() + " " + (data ? std::string(data.view()) : "none") + "; ";
    }
    void openFileByOtherApp(const JRef<String*>& path, const JRef<String*>& name) override {
        news += "open " + name->str() + " " + std::string(NSFileManager::readFile(path->str()).view()) + "; ";
    }
    std::optional<PartialFile> getCacheFile(const JRef<String*>& id) override {
        const auto part = partialFiles.find(id->str());
        return part == partialFiles.end() ? std::nullopt : std::optional(part->second);
    }
};
