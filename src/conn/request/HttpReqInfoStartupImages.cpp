// The pictures that the client shows while it starts, as the server schedules them: a table of their times
// and a file for each. Every answer makes both equal to the server's list.
#include "conn/request/HttpReqInfo.h"
#include "event/EventManager.h"
#include "os/base/DateTime.h"
#include "os/db/DataBase.h"
#include "os/global/Global.h"
#include "os/utils/Dates.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/xml/DomParser.h"
#include "platform/device/NSFileManager.h"

namespace {

constexpr int Day = 86400;

JRef<String*> childText(const JRef<DomElement*>& element, const char* name) {
    const JRef<DomElement*> child = element->selectChildNode(name);
    return child ? child->getText()->trim() : String::nullString();
}

std::string pictureFile(const std::string& id) {
    return Utils::rootPath() + "/data/startupimg/" + id + ".png";
}

/// Whole, as another server may have another picture at the same place.
JRef<String*> addressOf(const JRef<String*>& url) {
    const ServerAddress server = Global::getGlobal()->getOaSetInfo()->ownAddress();
    return newString(server.text() + (url->startsWith("/") ? "" : "/") + url->str());
}

void askForPicture(const JRef<String*>& id, const JRef<String*>& url) {
    auto* event = new HttpReqEvent(newString(HomeAppId), RequestExpand);
    event->background = true;
    event->sourceModule = ModuleLogic;
    event->directRequest = true;
    event->directUrl->append(url->c_str());
    event->tagText = id;
    EventManager::getInstance()->postEvent(ModuleConnect, event);
}

}  // namespace

bool HttpReqInfo::processGetclinetimageResponse() {
    const JRef<DomElement*> root = DomParser::parseXmlText(responseText->toString());
    DataBase database;
    if (!database.open(newString("system.db3"), true)) return true;
    database.executeUpdate(
        "create table if not exists StartupInfoTab(id nvarchar(40) primary key,starttime integer,endtime "
        "integer,msg nvarchar(256),url nvarchar(256),filename nvarchar(100), updatetime integer);");
    const int64_t now = DateTime::getCurrentTimeSeconds();

    SqlValues ids;
    std::string marks;
    const JRef<ArrayList*> pictures = root && root->getName()->equalsIgnoreCase("result")
                                          ? root->selectChildNodes("image")
                                          : JRef<ArrayList*>(new ArrayList());
    for (int i = 0; i < pictures->length(); ++i) {
        const JRef<DomElement*> picture = pictures->at<DomElement*>(i);
        const JRef<String*> id = childText(picture, "id"), url = addressOf(childText(picture, "url"));
        if (!Utils::isSingleName(id)) continue;  // it names a file
        ids.emplace_back(id);
        marks += marks.empty() ? "?" : ",?";
        // A day's date counts until its end.
        const int64_t start = Utils::gettimeTimeInterval(childText(picture, "starttime")),
                      end = Utils::gettimeTimeInterval(childText(picture, "endtime")) + Day;
        const JRef<String*> message = childText(picture, "msg");
        // Another picture may have taken the id of one that has come; that one may have got other times.
        database.executeUpdate("delete from StartupInfoTab where id=? and url<>?;", {id, url});
        const bool isNew = database.executeUpdate(
            "insert into StartupInfoTab(id,starttime,endtime,msg,url,filename,updatetime) "
            "values(?,?,?,?,?,?,?);",
            {id, start, end, message, url, id, now});
        if (isNew)
            NSFileManager::removeItem(pictureFile(id->str()));  // the one before, should this one not come
        else
            database.executeUpdate("update StartupInfoTab set starttime=?,endtime=?,msg=? where id=?;",
                                   {start, end, message, id});
        if (!NSFileManager::fileExistsAtPath(pictureFile(id->str()))) askForPicture(id, url);
    }

    const std::string gone = " from StartupInfoTab where id not in(" + marks + ");";
    const JRef<ArrayList*> rows = database.executeQuery(("select filename" + gone).c_str(), ids);
    for (int i = 0; i + 1 < rows->length(); ++i) {
        const std::string name = rows->at<ArrayList*>(i)->at<ByteStream*>(0)->toString()->str();
        if (Utils::isSingleName(name)) Utils::deleteFile(pictureFile(name).c_str());
    }
    if (rows->length() > 1) database.executeUpdate(("delete" + gone).c_str(), ids);
    return true;
}
