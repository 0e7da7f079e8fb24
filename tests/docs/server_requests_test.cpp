// The examples of requests and answers for those who write a server: the real client asks, the demo server
// answers, and UPDATE_DOCS=1 test_docs writes down what went over the line.
#include <gtest/gtest.h>

#include "conn/store/StoreProtocol.h"
#include "event/EventManager.h"
#include "event/HttpReqEvent.h"
#include "os/global/Global.h"
#include "platform/device/NSFileManager.h"
#include "server/StandInServer.h"
#include "support/RunningClient.h"
#include "support/SourceFolder.h"
#include "view/usage/UsagePostData.h"

namespace {

struct Example {
    const char* name;  // of the command, or a part of the path
    const char* about;
    const char* action;  // what a page does to cause it
    const char* heading = nullptr;
    std::initializer_list<const char*> touched = {};     // what the user touches then
    void (*cause)(const std::string& server) = nullptr;  // for what the client asks of its own accord
};

void ask(int type, void (*fill)(HttpReqEvent&) = nullptr) {
    auto* event = new HttpReqEvent(newString("stock@acme"), type);
    event->background = true;
    if (fill) fill(*event);
    EventManager::getInstance()->postEvent(ModuleConnect, event);
}

void reportUsage(const std::string& server) {
    UsagePostData data;
    data.serverURL = server;
    data.timesAsNumbers = true;
    UsageTerminalInfo& device = data.terminal;
    device.appecid = device.deviceid = "0123456789abcdef";
    device.appkey = "stock@acme";
    device.sdkversion = device.appversion = "1.0";
    device.network = "wifi";
    device.clientversion = "5.4.0.0";
    data.entries = {{&UsageLog::customlog,
                     1,
                     {{"activity", "order"},
                      {"eventid", "counted"},
                      {"eventtime", "1400000000000"},
                      {"eventlable", "A-17"}}},
                    {&UsageLog::normallog,
                     1,
                     {{"activity", "order"},
                      {"sessionid", "0123456789abcdef"},
                      {"startmillis", "1400000000000"},
                      {"endmillis", "1400000060000"}}}};
    data.postDataLogs(nullptr, [](const UsageDataStatus&) {});
}

constexpr const char* JobWithFile =
    "util.addFormSubmitJob({url: SERVER + '/jobs/upload', queryUrl: SERVER + '/jobs/query', jobName: "
    "'Report', "
    "data: [{type: '0', name: 'shelf', value: 'A-17'}, "
    "{type: '1', name: 'plan', value: 'sys:data/docs/plan.txt'}]})";

constexpr Example examples[] = {
    {"QUERYLATESTCLIENT",
     "The client's first request after its start; when your server has lost its sessions, any other may be "
     "the first. Without an answer, with an empty one or refused, it comes again after half a minute, then "
     "less and less often, and in the end once an hour. The client offers the version if it is higher than "
     "its own and there is a "
     "`msg`; with `force` 1 the user can't refuse. From `url` it fetches (DOWNLOAD) a text with "
     "`<upgradeUrl><![CDATA[ADDRESS]]></upgradeUrl>`, and opens that address. For no newer version "
     "`latestversion` is `null`.",
     "util.getlastclient()"},
    {"GETAPPLIST",
     "Each `<app>` holds what the app's `config.xml` does. Its icon is seen once it is installed."
     " An app that you take off the list stays on the devices that have it, until their users remove it. To "
     "take a version back offer the old files under a higher one.",
     "new AppManager().startGetApps()"},
    {"GETAPP",
     "The answer is a zip archive with the app's `config.xml` at its top, as `application/octet-stream` or "
     "`application/zip`.\n\n"
     "With `appdiffupdate` in `Accept-Feature` you may send only what has changed. Put a file "
     "`MANIFEST.data` of "
     "your own making into the app's package, such as a list of all files with their digests. The update of "
     "an app that has one comes with `gettype: 1` and that file as its body, once the client has fetched the "
     "list of apps since its start. Answer with the header `Gettype: "
     "1` and "
     "an archive that holds the new and the changed files, the new `MANIFEST.data`, and a `diff.xml`: "
     "`<diff><delete>old.xhtml</delete><add>new.xhtml</add><add>config.xml</add></diff>`. Files that aren't "
     "named there stay as they are. Without that header the archive counts as the whole app; files that it "
     "lacks "
     "stay on the device all the same.",
     "new AppManager().startSetupApp('weather')"},
    {"QUERYLATESTAPP",
     "Asked when a script calls `util.getlastapp()`, when an app is opened whose first page is the "
     "server's, and when a notification opens a page of a closed app. Whatever isn't XML, an empty answer "
     "too, is told as a server that can't be reached. With `updatepolicy` 2 a newer app is installed without "
     "asking, with 3 after a question, and "
     "with any "
     "other the user is told first. `msg` is what is asked or told."
     " `latestversion` is what the package's `config.xml` says. Raise it only when GETAPP has that package: "
     "with any policy but 3, who can't get it may have to leave the app. Give it also to who hasn't logged "
     "in, or refuse it by [a `<fault>`](#a-refusal) for which the app's rule leads to its login page: else "
     "the question comes back over that page. Who has logged in there gets the update when the page then "
     "calls "
     "`util.getlastapp()`, or at the app's next start.",
     "util.getlastapp()"},
    {"URLREQ",
     "A page, or the picture of an `<img>`. Whatever comes as XML, as `text/html` or as `text/plain` "
     "without a file's name can be a page, which may do all that its app may: send files that others have "
     "uploaded as `attachment`, with their names.",
     "open('http://acme.example/message.xhtml')"},
    {"URLREQ",
     "Any command can be refused so. The user is told, unless the app has its own rule for the code. A "
     "refused QUERYLATESTAPP is only logged, and the app opens as it is. Some codes are taken: 1032 starts "
     "the app anew, 5013 to 5015 empty the caches, 2014 asks another program "
     "who the device is, 7001 is a server that can't be reached, and 101 and 1011 refuse a script's "
     "registration without a word.",
     "open('http://acme.example/missing.xhtml')", "A refusal"},
    {"FORMSUBMIT",
     "A field is `#name:value`. A file is `@name.data=LENGTH:` and so many bytes, with its name beside it. "
     "The photos of a `<photoupload>` all have one name, and each may have an `@name.description:` too. "
     "In names `$colon` stands for `:` and `$dollar` for `$`. The answer is the next page. A body that is "
     "shorter than its `Content-Length` is no form yet: the connection has broken off, of which PHP says "
     "nothing.",
     "document.getElementById('plan').value = 'sys:data/docs/plan.txt';"
     "document.getElementById('order').submit()"},
    {"QUERYFORMSUBMITSTAT",
     "Comes before a form with files, when `Accept-Feature` holds `breakpointupload`: the answer tells how "
     "many bytes of an earlier try are there, and the client sends the rest with a `Content-Range`. A range "
     "from "
     "0 "
     "begins anew, also when all has been there. `formsubmitid` is a digest of the fields and of the files' "
     "names, not of what the files hold: a second order may have the same one, and so may a colleague's. "
     "**Keep the parts of each `esn` apart**, or his scan ends up in her order, and in one place for all "
     "servers behind a balancer. It tells where to go on, not whether you have the order.",
     "document.getElementById('plan').value = 'sys:data/docs/plan.txt';"
     "document.getElementById('order').submit()"},
    {"AJAXREQ",
     "Web pages that a `<browser>` adapts are asked for so, too. `method` is 1 for GET, 2 for POST, whose "
     "body is the `content`. Headers of the script have `c_` before "
     "their names. The client's script gets the text with its status when that is 200, 412 or 500, and all "
     "2xx as 200. Any other reaches it as 404, without the text: say with 200 what is wrong. Write days as "
     "`2026-12-27` and times as `2026-12-27 10:30:00`: what .NET and Python write by themselves becomes "
     "the present in date fields and scripts.",
     "new Ajax('http://acme.example/weather.json', 'post', 'week=23', hear, hear).send()"},
    {"DOWNLOAD",
     "Also for the `<source>` of a chart. A client that has a part of the file asks with `range` for the "
     "rest, and names the part's `ETag` or "
     "`Last-Modified` in `If-Range`. Of a file that had neither it fetches all of it again.",
     "util.download('http://acme.example/newclient.txt', 'sys:data/tmp/new.txt', hear, hear)"},
    {"PREVIEW",
     "Page `pagenum` of the document at `url`; a form sends its fields with it. The header `Filepreview` "
     "says what the answer is: `totalpage` is the number of pages, `type` the kind of this one. `switch` is "
     "1 for a text that can also be had as pictures, and 0 the other way round: where there are several "
     "pages the user has a button for it, and the request names the `type` that he wants. For a text without "
     "pictures write `switch=0`, and for pictures without a text no `switch`. The client keeps each page for "
     "a day, and fetches the next one ahead.\n\n"
     "| `type` | body |\n|---|---|\n"
     "| `0` | text in UTF-8 |\n"
     "| `1` | a picture |\n"
     "| `2` | what an archive holds: `<items><item caption=\"plan.doc\" type=\"doc\" "
     "path=\"a/plan.doc\"/></items>`. Who taps an entry is shown the document whose `url` is that `path`; "
     "`srcfileurl` names the archive |\n"
     "| `3`, and `datatype=1` | a web page. If it has a plain `<head>`, its pictures are fetched from "
     "`/process/pageimage/MD5/`, where `MD5` is the request's, without the session's cookies |\n"
     "| `3` | a sheet as a table, and the names of all: `<book><sheets><sheet><name>Spring</name>"
     "<pagenum>1</pagenum></sheet></sheets><table><tr><td>Tea</td></tr></table></book>`. Only cells, "
     "texts and their looks are shown, and links lead to the web browser |",
     "document.getElementById('order').previewSubmit('http://acme.example/handbook.txt')"},
    {"SIGNATURE",
     "The same for a document that the user may sign: send pictures (`type=1`), with what has been signed. "
     "The client asks anew each time.",
     "open('signature:http://acme.example/handbook.txt')"},
    {"SIGNATURESUBMIT",
     "The signed page as a picture, whose bytes follow their number, without the values of a form: let the "
     "address say which document. It comes for each page that the user submits. An empty answer will do. The "
     "picture shows the page as it was when the user opened it: refuse it by a `<fault>` if somebody else "
     "has signed since, or his signature is lost.",
     "",
     nullptr,
     {},
     [](const std::string&) {
         ask(RequestSignatureSubmit,
             [](HttpReqEvent& event) { event.params->put("url", "http://acme.example/handbook.txt"); });
     }},
    {"USERREGISTER",
     "An empty answer will do. **A refusal keeps nobody out**: the client tells the user, but names him so "
     "in "
     "each later request. Remember for which `esn` you have accepted which user.",
     "var user = util.getRegister(); user.username = 'Ann'; util.setRegister(user, hear, hear)"},
    {"GETPUSHPARAMS",
     "Asked when the answer to QUERYLATESTCLIENT has had the header `Interfaceversion: 4.0.0`. The service "
     "that it names gets the next requests, by HTTPS if the client uses that (`Http usessl`), whatever the "
     "address begins with. So name the port that fits, and a path: without one the client asks at "
     "`//services/`. Write the host as clients know it: behind nginx a program hears another one, unless "
     "`proxy_set_header Host $http_host` is set. Clients hear of a new service when they start, or when the "
     "old one has taken no device for ten minutes. Those that have been told of none ask again every ten "
     "minutes. Repeated questions come without the session's cookies: no login lasts longer for them.",
     "util.getlastclient()"},
    {"/services/register",
     "Of the headers at the top of this page the push service gets `esn`, `imsi` and `pin` alone, no "
     "cookies: begin no sessions there, and remember from the requests to `/process/` whose device it is "
     "(of the users that you have accepted for it), also over a restart, as a client that nobody touches "
     "sends none there. After one that names a user whom you haven't accepted for it, or with an empty "
     "`name` and `msisdn`, it is nobody's: he would read the last one's messages. The client asks for "
     "messages only after a `resultcode` of 0. If you don't know the device, answer `/getList` with "
     "`<result><resultcode>0</resultcode></result>`: it then registers again. Another code, or a `msg`, "
     "is an alert where a page has asked.",
     "new PushManager().startRegister('APNS', util.getPushTypes())"},
    {"GETCHANNELLIST",
     "`selected` says that the user has subscribed to it, `subscribed` that the server has for everybody. "
     "The answer has to be called `text/xml`.",
     "new PushManager().startGetChannel()"},
    {"SUBSCRIBE",
     "The channels are all that this app of the device wants from now on: end its others. None ends them "
     "all, as when somebody logs out.",
     "new PushManager().startSubscribe(['news'], [])"},
    {"/getList",
     "The messages after `maxdocid`, the oldest first: it begins at 0 for each user who registers in the "
     "client after another one, but goes on from what has come where nobody was registered before, and is "
     "then the last `pushid` that has come (a `delete` doesn\'t count). Where more messages wait than one "
     "answer holds, write `hasmore=\"true\"`, in small letters: without it no more messages come once "
     "`delete`s alone fill an answer. It knows no logins of apps: where people share devices, or register "
     "later, give what has waited for somebody a new number when he logs in, or it never comes. Give each "
     "message a higher number than ever before, also after a restore, or nobody gets it. What it says is "
     "XML as a text. A message needs its `hasattach`: with `true` the client then fetches its pages, of "
     "which it shows `page`, and with `false` `page` may be any link, such as "
     "`res:order.xhtml?id=7`.\n\nWith the `operator` `update` a message replaces the app's earlier ones "
     "of its `identifier`, with `delete` it only takes them back. Scripts don't hear of what has gone "
     "before they were told: send the lines of a chat without an `operator`.",
     "new PushManager().startGetList()"},
    {"/getDoc/17", "A zip archive. Its pages name each other without `push:`, as `more.xhtml`.",
     "new PushManager().startGetList()"},
    {"/jobs/upload",
     "A job in the background goes to the address that the script names, not to `/process/c`. A field is "
     "`name:value`, and so is a file: its bytes stand there bare, without their number, whatever the "
     "`Content-Type` says. So send one file in a job, as the last field, or its length in a field "
     "before it. Read the bare stream before anything unpacks it as a form: PHP gives a program nothing of a "
     "job with a file unless `enable_post_data_reading` is off for that address, and frameworks need their "
     "multipart handling off there. **Take no body that is shorter than its `Content-Length`**: the "
     "connection has broken off, of which PHP says nothing, and the job comes once more. In PHP read it "
     "before `session_start()`, or the user's other requests wait for it, and switch `display_errors` off: "
     "with it a program that fails answers 200.\n\n"
     "**Answer within 30 seconds of the last byte**: what comes later counts as lost, and the job comes once "
     "more, unless its `queryUrl` says that all is there. That second time the client waits for two minutes: "
     "let each proxy wait longer.\n\n"
     "**Answer JSON**, for which the `Accept` asks first, with names in small letters: `result` 0 is a "
     "success. `\"success\": false` refuses, too, and so does a `code` from 400 to 599 beside a `message`, "
     "`msg` or `result`, unless an `id` tells of a stored record; a refusal in another form, or with "
     "`Result`, as .NET may write it, counts as a "
     "success. After a refusal the client doesn't send the job again, unless "
     "the status is 401, 407, 408, 429, or 500 or above, or that `code` is 401. Refuse with another number "
     "than 1 and -1, which "
     "tell scripts that a try has failed and that there was none yet. The user reads the job's name and "
     "`resulttext`. "
     "`showtype` 1 tells the user in a toast, 0 by a notice of the system, 2 not at all. While the client "
     "is minimised or locked, 1 does as 0.",
     JobWithFile},
    {"/jobs/query",
     "Asked before each job that has a `queryUrl`: how many bytes of an earlier try are there. The client "
     "sends the rest, and nothing when it has missed only the answer. It reads `receivedlength` alone: with "
     "`receivedLength`, as .NET writes it, all comes once more. Say 0 where the app needs that answer, "
     "or when it was a refusal: the job then comes once more. Know it by a field of its own, as equal "
     "contents have one `formsubmitid`, like forms.",
     JobWithFile},
    {"GETAPPCATEGORYLIST",
     "The store, which `util.openAdminSelectedAppUI()` shows. It offers programs for the device beside the "
     "client. One counts as installed when the device opens the scheme `appentryreg`. Pictures are asked for "
     "with URLREQ: an `artworkurl` without `http` is `http://SERVER/clientdownload?ARTWORKURL`, and a "
     "`downloadurl` alike.\n\n"
     "Who downloads a program causes a GETAPP with `native: 1` and its `downloadurl` as `nativeurl`. The "
     "answer is an archive with a `config.xml` that says how the program comes to the device. For `apptype` "
     "2 the client opens the address in `iosplisturl`, for 3 the `src` of `homepage`: `<app>"
     "<appid>READER</appid><appname>Reader</appname><version>2.1</version><apptype>2</apptype>"
     "<urlscheme>demoreader</urlscheme><iosplisturl>https://acme.example/reader</iosplisturl>"
     "<icon logo=\"icon.png\"/></app>`.",
     "util.openAdminSelectedAppUI()"},
    {"GETCATEGORYAPPLIST", "", "util.openAdminSelectedAppUI()", nullptr, {"Categories", "Documents"}},
    {"GETOFFICEAPPLIST",
     "Programs for a kind of documents, when a menu opens one that no program can.",
     "",
     nullptr,
     {},
     [](const std::string&) {
         ask(RequestStoreOfficeApps, [](HttpReqEvent& event) {
             const JRef<RecommedAppInfo*> document = new RecommedAppInfo;
             document->filename = newString("plan.doc");
             event.storeParams->addElement(document);
         });
     }},
    {"GETCLIENTSTARTUPIMAGE",
     "Comes after the first QUERYLATESTCLIENT of a session. The answer lists all pictures with which the "
     "client is to start, and when: `<result><image><id>spring</id><starttime>2024-03-01</starttime>"
     "<endtime>2024-03-31</endtime><msg>Spring</msg><url>pictures/spring.png</url></image></result>`. The "
     "client fetches each `id` once, by POST from that path of its server, and again when the path is "
     "another one. It "
     "drops what isn't listed any more. Write the days like that: a picture without an end, or with one such "
     "as `2024-03-31T00:00:00`, never shows.",
     "util.getlastclient()"},
    {"EXITAPP",
     "An app has closed, or starts anew, as after a login. Keep the session: it is that of all apps. An "
     "empty answer will do for this and the next ones.",
     "open('script:exitapp')"},
    {"UNINSTALLAPP", "End the app's subscriptions, too: the client doesn't.",
     "new AppManager().startRemoveApp('weather')"},
    {"EXITPUSHPROCESS",
     "A page has called `script:closepush(0,17)`. The client itself doesn't tell what has been read.",
     "",
     nullptr,
     {},
     [](const std::string&) {
         ask(RequestExitPushProcess, [](HttpReqEvent& event) {
             event.pushIdentifier = 17;
             event.channelId = newString("news");
         });
     }},
    {"ERRORLOGUPLOAD",
     "At the start after a crash, once an answer to QUERYLATESTCLIENT has a `bcsurl`: what is known of "
     "device, app and client, and in Base64 where it happened.",
     "",
     nullptr,
     {},
     [](const std::string&) {
         ask(RequestErrorLogUpload, [](HttpReqEvent& event) {
             event.body->append(
                 R"({"apperrorlog":{"hsetmodel":"...","applicationid":"stock@acme","errorlog":"c2lnbmFsIDEx"}})");
         });
     }},
    {"NORMALLOGUPLOAD",
     "The same without a crash, when the answer to QUERYLATESTCLIENT has had the header `Logupload: 1`.",
     "",
     nullptr,
     {},
     [](const std::string&) {
         ask(RequestNormalLogUpload, [](HttpReqEvent& event) {
             event.body->append(R"({"appnormallog":{"hsetmodel":"...","applicationid":"stock@acme"}})");
         });
     }},
    {"/uaaup",
     "How apps are used, when `Accept-Feature` has held `uploadstatisticaldata`. What `code` 1 confirms "
     "isn't sent again. To have it later, answer another `code` or an error status. A device that has long "
     "been without a network sends some megabytes at once.",
     "",
     nullptr,
     {},
     reportUsage},
    {"EXITCLIENT",
     "The client's last word.",
     "",
     nullptr,
     {},
     [](const std::string&) { ask(RequestExitClient); }},
};

bool isOneOf(std::initializer_list<const char*> names, const std::string& header) {
    return std::ranges::any_of(names,
                               [&](const char* name) { return strcasecmp(header.c_str(), name) == 0; });
}
bool isOfHttp(const std::string& header) {
    return isOneOf({"Host", "Accept", "Accept-Encoding", "Connection", "Content-Length", "User-Agent"},
                   header);
}
/// Each device, or each file, has its own.
bool isIdentity(const std::string& header) {
    return isOneOf({"esn", "imsi", "pin", "openudid", "formsubmitid", "ETag"}, header);
}

std::string readable(const std::string& body) {
    std::string text;
    for (const char c : body) {
        if (c == '\0')
            text += "\\0\n";
        else if (c != '\r')
            text += c;
    }
    constexpr size_t Most = 1500;
    if (text.size() > Most) text = text.substr(0, text.rfind('\n', Most)) + "\n...";
    return text.ends_with('\n') ? text : text + "\n";
}

class ServerRequests : public RunningClient {
  protected:
    void replace(std::string& text, const std::string& part, const std::string& by) {
        for (size_t at = 0; (at = text.find(part, at)) != std::string::npos; at += by.size())
            text.replace(at, part.size(), by);
    }
    /// Without those that say nothing about the protocol, and with the same device each time.
    static std::string headersOf(const standin::Headers& headers) {
        std::string lines;
        for (const auto& [name, value] : headers)
            if (!isOfHttp(name))
                lines += name + ": " + (isIdentity(name) ? "0123456789abcdef" : value) + "\n";
        return lines;
    }
    /// The device and its user, which come before the command.
    static standin::Headers commonHeaders(const standin::Request& request) {
        const auto command = std::ranges::find(request.headers, "cmd", &standin::Headers::value_type::first);
        return command == request.headers.end() ? standin::Headers()
                                                : standin::Headers(request.headers.begin(), command);
    }
    standin::Request newest(const std::string& name) {
        const std::vector<standin::Request> all = server.requests();
        for (auto request = all.rbegin(); request != all.rend(); ++request)
            if ((*request)["cmd"] == name || request->path.ends_with(name)) return *request;
        ADD_FAILURE() << name << " was never asked";
        return {};
    }
    std::string exchange(const Example& example, const standin::Headers& common) {
        const standin::Request request = newest(example.name);
        const standin::Answer answer = server.platform().answer(request);
        standin::Headers own;
        std::ranges::copy_if(request.headers, std::back_inserter(own),
                             [&](const auto& header) { return !std::ranges::count(common, header); });
        const bool isText = answer.body.find('\0') == std::string::npos;
        return std::string("\n## ") + (example.heading ? example.heading : example.name) + "\n\n" +
               example.about + (*example.about ? "\n\n" : "") + "```\n" + request.method + " " +
               request.path + "\n" + headersOf(own) +
               (request.body.empty() ? "" : "\n" + readable(request.body)) + "```\n\n```\nHTTP/1.1 " +
               std::to_string(answer.status) + "\n" + headersOf(answer.headers) + "\n" +
               (isText ? readable(answer.body) : "(the bytes of the file)\n") + "```\n";
    }

    standin::StandInServer server{sourcePath("/tests/server/demo")};
};

TEST_F(ServerRequests, AreAnsweredAsTheDocumentsShow) {
    write("data/docs/plan.txt", "Shelf A-17");
    write("data/previewcache/signature.png", "(its bytes)");
    install("stock@acme",
            {{"index",
              "<head><title show='false'/><script>function hear() {} var SERVER = '" + server.address() +
                  "';</script></head><body><form id='order' action='http://acme.example/order' "
                  "method='post'><input type='text' name='dish' value='Soup'/><input type='file' id='plan' "
                  "name='plan'/></form></body>"}});
    LaunchArguments options;
    options.server = server.address();
    start(options);
    std::string examplesText;
    standin::Headers common;
    for (const Example& example : examples) {
        if (std::string(example.name) == "GETPUSHPARAMS") server.platform().push().offer();
        if (std::string(example.name) == "/getList")
            server.platform().push().send({.id = "17",
                                           .title = "Your order is on its way",
                                           .app = "stock@acme",
                                           .channel = "news",
                                           .page = "push:index.xhtml",
                                           .attachment = {{"index.xhtml", "<html/>"}}});
        open("stock@acme", "index");
        if (example.cause) example.cause(server.address());
        script(example.action);
        command(R"({"do":"settle","ms":120000})");
        wait();
        // The alerts of the examples before.
        while (example.touched.size() && texts().find("OK") != std::string::npos)
            tap(texts().find("Cancel") == std::string::npos ? "OK" : "Cancel");
        for (const char* text : example.touched) {
            tap(text);
            command(R"({"do":"settle","ms":120000})");
        }
        if (common.empty()) common = commonHeaders(newest(example.name));
        examplesText += exchange(example, common);
    }
    std::string text =
        "# Requests and answers\n\n"
        "<!-- Written by the client and the demo server: UPDATE_DOCS=1 build/sanitize/tests/test_docs -->\n\n"
        "An example of each request that a server gets, for [deploying](deployment.md) one of your own. "
        "`\\0` is a "
        "zero byte, and the line breaks after it are for reading only. Besides those that stand there, every "
        "request to `/process/` has these headers:\n\n```\n" +
        headersOf(common) +
        "```\n\nOf the cookies at most 150 are sent, and 8,190 bytes. The newest don't come then, be it that "
        "of a "
        "login: keep few.\n" +
        examplesText;
    replace(text, server.address(), "http://server:8001");
    replace(text, root(), "/storage");
    replace(text, cText(Global::getGlobal()->getDeviceToken()), "0123456789abcdef");
    const std::string path = sourcePath("/docs/server-requests.md");
    if (getenv("UPDATE_DOCS")) NSFileManager::writeFile(path, text);
    EXPECT_TRUE(NSFileManager::readFile(path).view() == text) << "stale: run this test with UPDATE_DOCS=1";
}

}  // namespace
