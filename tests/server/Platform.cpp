#include "Platform.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "Maps.h"
#include "NativeStore.h"
#include "Packages.h"
#include "Previews.h"
#include "Texts.h"

namespace standin {
namespace {

constexpr char StoreFiles[] = "/clientdownload?";

std::string readFile(const std::string& path) {
    std::ostringstream content;
    content << std::ifstream(path, std::ios::binary).rdbuf();
    return std::move(content).str();
}

bool isFile(const std::string& path) {
    return std::filesystem::is_regular_file(path);
}

constexpr std::string_view digits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

/// Up to the first character that is no digit.
std::string fromBase64(const std::string& text) {
    std::string bytes;
    unsigned group = 0;
    for (size_t i = 0; i < text.size() && digits.find(text[i]) != digits.npos; ++i) {
        group = group << 6 | unsigned(digits.find(text[i]));
        if (i % 4) bytes += char(group >> (6 - 2 * (i % 4)));
    }
    return bytes;
}

std::string base64(const std::string& bytes) {
    std::string text;
    for (size_t i = 0; i < bytes.size(); i += 3) {
        unsigned group = 0;
        for (size_t k = 0; k < 3; ++k)
            group = group << 8 | (i + k < bytes.size() ? static_cast<unsigned char>(bytes[i + k]) : 0);
        for (int k = 0; k < 4; ++k) text += i + k > bytes.size() ? '=' : digits[group >> (18 - 6 * k) & 63];
    }
    return text;
}

std::string quoted(const std::string& text) {
    std::string json = "\"";
    for (char c : text) {
        if (c == '"' || c == '\\') json += '\\';
        if (c == '\n')
            json += "\\n";
        else if (static_cast<unsigned char>(c) < 32)
            json += ' ';
        else
            json += c;
    }
    return json + '"';
}

const char* contentType(const std::string& path) {
    static const std::pair<const char*, const char*> types[] = {
        {".xhtml", "application/uixml+xml; charset=UTF-8"},
        {".png", "image/png"},
        {".gif", "image/gif"},
        {".jpg", "image/jpeg"},
        {".xml", "text/xml; charset=UTF-8"},
        {".json", "application/json; charset=UTF-8"},
        {".html", "text/html; charset=UTF-8"},
        {".js", "text/javascript; charset=UTF-8"},
        {".css", "text/css; charset=UTF-8"},
        {".txt", "text/plain; charset=UTF-8"}};
    for (const auto& [ending, type] : types)
        if (path.ends_with(ending)) return type;
    return "application/octet-stream";
}

/// The path behind scheme and host, without query; never one that leaves the folder.
std::string pathOf(std::string url) {
    if (const size_t scheme = url.find("://"); scheme != std::string::npos) {
        const size_t slash = url.find('/', scheme + 3);
        url = slash == std::string::npos ? "" : url.substr(slash);
    }
    url = url.substr(0, url.find_first_of("?#"));
    url.erase(0, url.find_first_not_of('/'));
    if (url.find("..") != std::string::npos) return "";
    return url.empty() ? "index.xhtml" : url;
}

Answer text(const char* type, const std::string& body, int status = 200) {
    return {status, {{"Content-Type", type}}, body};
}

Answer xml(const std::string& body) {
    return text("text/xml; charset=UTF-8", body);
}

Answer fault(int code, const std::string& message) {
    return xml("<fault><faultcode>" + std::to_string(code) + "</faultcode><faultstring>" + escaped(message) +
               "</faultstring><faultactor>stand-in</faultactor><detail></detail></fault>");
}

/// A file as the platform sends one: its name in Base64, and only the rest when the client has a part of it.
Answer attachment(const std::string& name, const std::string& content, const Request& request) {
    Answer answer = text("application/octet-stream", content);
    answer.headers.emplace_back("Content-Disposition", "attachment;filename=" + base64(name));
    const std::string version = '"' + std::to_string(std::hash<std::string>()(content)) + '"';
    answer.headers.emplace_back("ETag", version);
    const std::string wanted = request["If-Range"];
    size_t from = 0;
    if ((wanted.empty() || wanted == version) && sscanf(request["range"].c_str(), "bytes=%zu-", &from) == 1 &&
        from < content.size()) {
        answer.body.erase(0, from);
        answer.headers.emplace_back("Content-Range", "bytes " + std::to_string(from) + "-" +
                                                         std::to_string(content.size() - 1) + "/" +
                                                         std::to_string(content.size()));
    }
    return answer;
}

/// An app's description as an "app" element, whatever its root is called; empty when it has no root.
std::string listEntry(const std::string& config, size_t size) {
    size_t start = config.find('<');
    while (start != std::string::npos && (config[start + 1] == '?' || config[start + 1] == '!'))
        start = config.find('<', config.find(config.compare(start, 4, "<!--") == 0 ? "-->" : ">", start));
    const size_t nameEnd = config.find_first_of(" \t\r\n>", start);
    if (nameEnd == std::string::npos) return "";
    const size_t end = config.rfind("</" + config.substr(start + 1, nameEnd - start - 1));
    if (end == std::string::npos || end < nameEnd) return "";
    return "<app size=\"" + std::to_string(size / 1024 + 1) + "KB\"" + config.substr(nameEnd, end - nameEnd) +
           "</app>";
}

/// Shows what a form has sent in place of "${fields}".
void insertFields(std::string& markup, const Headers& fields) {
    const size_t at = markup.find("${fields}");
    if (at == std::string::npos) return;
    std::string list;
    for (const auto& [name, value] : fields)
        list += "<div class=\"row\"><div class=\"what\">" + escaped(name) + "</div><div class=\"value\">" +
                escaped(value) + "</div></div>";
    if (list.empty()) list = "<div class=\"row\"><div class=\"what\">–</div></div>";
    markup.replace(at, 9, list);
}

}  // namespace

bool Platform::scrambles(const Request& request) const {
    return key_.size() == 1024 && request.path.starts_with("/process/") &&
           !request["session-keepcookie"].empty();
}

Request Platform::readable(const Request& request) const {
    Request plain = request;
    if (scrambles(request))
        for (size_t i = 0; i < plain.body.size(); ++i) plain.body[i] ^= key_[i % 1024];
    return plain;
}

// An answer is scrambled when its request was: the client takes the switch from the answer before it.
Answer Platform::answer(const Request& request) {
    if (request.path.starts_with("/map/")) return mapAnswer(request, readFile(root_ + "/places.txt"));
    if (request.path.starts_with("/jobs/")) return job(request);
    if (request.path.starts_with(StoreFiles)) return storeFile(request.path);
    if (request.path == "/uaaup") return text("application/json", R"({"code":"1","message":"success"})");
    if (!request.path.starts_with("/process/")) {
        const std::optional<Answer> ofPush = push_.answer(request);
        return ofPush ? *ofPush : file(request.path, request);
    }
    if (const std::string proxy = "/process/w?url="; request.path.starts_with(proxy))
        return file("/" + pathOf(fromBase64(request.path.substr(proxy.size()))), request);
    if (request["Cookie"].empty()) hasToldClientVersion_ = false;  // a session begins
    Answer answer = answerCommand(request["cmd"], request);
    answer.headers.emplace_back("Accept-Feature", std::string("breakpointupload;appdiffupdate") +
                                                      (takesStatistics_ ? ";uploadstatisticaldata" : ""));
    if (push_.isOffered()) answer.headers.emplace_back("Interfaceversion", "4.0.0");
    answer.headers.emplace_back("Set-Cookie", "session=standin; Path=/");
    if (!key_.empty()) answer.headers.emplace_back("session-keepcookie", "x=1");
    if (scrambles(request))
        for (size_t i = 0; i < answer.body.size(); ++i) answer.body[i] ^= key_[i % 1024];
    return answer;
}

Answer Platform::answerCommand(const std::string& cmd, const Request& request) {
    // A file "answers/CMD.xml" or ".json" wins over everything built in.
    for (const char* ending : {".xml", ".json"})
        if (const std::string path = root_ + "/answers/" + cmd + ending; !cmd.empty() && isFile(path))
            return text(contentType(path), readFile(path));

    if (const std::optional<Answer> ofPush = push_.answer(request)) return *ofPush;
    if (cmd == "PREVIEW" || cmd == "SIGNATURE") return preview(request);
    if (cmd == "GETAPPLIST") return appList(request);
    if (cmd == "GETAPP") return request["native"] == "1" ? storePackage(request) : app(request);
    if (cmd == "GETAPPCATEGORYLIST" || cmd == "GETCATEGORYAPPLIST" || cmd == "GETOFFICEAPPLIST")
        return storeApps(cmd, request);
    if (cmd == "QUERYLATESTAPP") return latestApp(request);
    if (cmd == "URLREQ") return page(request);
    if (cmd == "FORMSUBMIT") return submit(request);
    if (cmd == "QUERYFORMSUBMITSTAT") return submitState(request);
    if (cmd == "DOWNLOAD") return download(request);
    if (cmd == "AJAXREQ") return ajax(request);
    if (cmd == "QUERYLATESTCLIENT") return latestClient(request);
    if (cmd == "GETCLIENTSTARTUPIMAGE") return xml("<result></result>");
    return text("text/plain", "");
}

Answer Platform::appList(const Request& request) const {
    std::string list;
    std::vector<std::string> names;
    std::error_code failed;
    for (const auto& entry : std::filesystem::directory_iterator(root_ + "/apps", failed))
        names.push_back(entry.path().filename().string());
    std::sort(names.begin(), names.end());
    for (const std::string& name : names) {
        const Files files = readFolder(root_ + "/apps/" + name + "/" + offeredVersion(name));
        const auto config = files.find("config.xml");
        if (config == files.end()) continue;
        const bool isDemo = config->second.find("isdemo=\"true\"") != std::string::npos;
        if (isDemo != (request["encec"] == base64("demo"))) continue;
        size_t size = 0;
        for (const auto& each : files) size += each.second.size();
        list += listEntry(config->second, size);
    }
    return xml(prepare("list.xml",
                       "<?xml version=\"1.0\" encoding=\"UTF-8\"?><applist>" + list + "</applist>", request));
}

std::string Platform::offeredVersion(const std::string& appId) const {
    const std::vector<std::string> all = versions(root_ + "/apps/" + appId);
    if (all.empty()) return "";
    std::lock_guard lock(mutex_);
    const auto fetched = fetched_.find(appId);
    return all[fetched == fetched_.end() ? 0 : std::min(fetched->second, all.size() - 1)];
}

Answer Platform::app(const Request& request) {
    const std::string id = request["appid"];
    const std::string version = id.find('/') == std::string::npos ? offeredVersion(id) : "";
    if (version.empty()) return fault(3001, "There is no app " + id);
    const bool onlyChanges = request["gettype"] == "1" && !request.body.empty();
    Files files = readFolder(root_ + "/apps/" + id + "/" + version);
    for (auto& [name, content] : files) content = prepare(name, content, request);
    {
        std::lock_guard lock(mutex_);
        ++fetched_[id];
        std::ofstream memory(memory_);
        for (const auto& [app, times] : fetched_) memory << app << ' ' << times << '\n';
    }
    Answer answer =
        attachment(id + ".zip", onlyChanges ? difference(request.body, files) : fullPackage(files), request);
    if (onlyChanges) answer.headers.emplace_back("Gettype", "1");
    return answer;
}

Answer Platform::storeApps(const std::string& cmd, const Request& request) const {
    Descriptions apps;
    std::error_code failed;
    for (const auto& entry : std::filesystem::directory_iterator(root_ + "/store", failed))
        apps[entry.path().filename()] = read(entry.path() / "config.xml", request);
    return text(contentType(".json"), storeList(cmd, request.body, apps));
}

Answer Platform::storePackage(const Request& request) const {
    const std::string address = request["nativeurl"], id = pathOf(address.substr(address.find('?') + 1));
    if (!isFile(root_ + "/store/" + id + "/config.xml")) return fault(3001, "There is no app " + id);
    Files files = readFolder(root_ + "/store/" + id);
    for (auto& [name, content] : files) content = prepare(name, content, request);
    return attachment(id + ".zip", zip(files), request);
}

Answer Platform::storeFile(const std::string& address) const {
    const std::string path = root_ + "/store/" + pathOf(address.substr(address.find('?') + 1));
    return isFile(path) ? text(contentType(path), readFile(path)) : text("text/plain", "", 404);
}

Answer Platform::latestApp(const Request& request) const {
    const std::string version = offeredVersion(request["appid"]);
    return xml("<app><latestversion>" + (version.empty() ? request["appversion"] : version) +
               "</latestversion><msg></msg><updatepolicy>3</updatepolicy></app>");
}

/// A client looks for itself once in a session, and whenever it comes to the demo centre or back. The offer
/// waits for the user's question, so that a demo doesn't begin with it.
Answer Platform::latestClient(const Request& request) {
    const std::string offer = root_ + "/client.xml";
    std::unique_lock lock(mutex_);
    const bool isDemo = request["encec"] == base64("demo");
    const bool hasCome = std::exchange(wasDemo_, isDemo) != isDemo;
    lock.unlock();
    if (hasToldClientVersion_.exchange(true) && !hasCome && isFile(offer)) return xml(read(offer, request));
    return xml("<client><latestversion>null</latestversion><clientdownloadurl>http://" + request["Host"] +
               "/newclient.txt</clientdownloadurl></client>");
}

std::string Platform::served(const std::string& path, const Request& request) const {
    for (const char* folder : {"/pages/", wantsChinese(request) ? "/files/zh/" : "/files/", "/files/"})
        if (isFile(root_ + folder + path)) return root_ + folder + path;
    return "";
}

Answer Platform::page(const Request& request) const {
    if (request.field("url").find(StoreFiles) != std::string::npos) return storeFile(request.field("url"));
    const std::string path = pathOf(request.field("url")), found = served(path, request);
    return found.empty() ? fault(404, "There is no page " + path)
                         : text(contentType(path), read(found, request));
}

Answer Platform::download(const Request& request) const {
    const std::string path = pathOf(request.field("url")), found = served(path, request);
    return found.empty() ? fault(404, "There is no file " + path)
                         : attachment(path.substr(path.rfind('/') + 1), read(found, request), request);
}

// The page behind the form's address with "${fields}" replaced by what the form sent.
Answer Platform::submit(const Request& request) {
    std::string body = request.body;
    if (const std::string id = request["formsubmitid"]; !id.empty()) {
        store(request);
        std::lock_guard lock(mutex_);
        body = uploads_[id];
    }
    Headers sent;
    Request whole;
    whole.body = body;
    for (const auto& [key, value] : whole.fields()) {
        if ((!key.starts_with('#') && !key.starts_with('@')) || key.ends_with(".filename")) continue;
        const bool isContent = key.find(".data=") != std::string::npos;
        sent.emplace_back(key.substr(1, key.find(".data=") - 1), isContent ? sizeOf(value, request) : value);
    }
    const std::string path = pathOf(whole.field("url"));
    std::string markup = isFile(root_ + "/pages/" + path) ? read(root_ + "/pages/" + path, request)
                                                          : "<html><body>${fields}</body></html>";
    insertFields(markup, sent);
    return text("application/uixml+xml; charset=UTF-8", markup);
}

void Platform::store(const Request& request) {
    size_t from = 0, last = 0, total = 0;
    sscanf(request["Content-Range"].c_str(), "bytes %zu-%zu/%zu", &from, &last, &total);
    std::lock_guard lock(mutex_);
    std::string& part = parts_[request["formsubmitid"]];
    part.resize(std::min(part.size(), from));
    part += request.body;
    if (part.size() < total) return;
    uploads_[request["formsubmitid"]] = std::move(part);
    parts_.erase(request["formsubmitid"]);
}

void Platform::keepPart(const Request& request) {
    if (!request["formsubmitid"].empty()) store(readable(request));
}

Answer Platform::submitState(const Request& request) const {
    std::lock_guard lock(mutex_);
    const auto part = parts_.find(request["formsubmitid"]);
    return xml("<state><receivedlength>" + std::to_string(part == parts_.end() ? 0 : part->second.size()) +
               "</receivedlength></state>");
}

Answer Platform::job(const Request& request) {
    const std::string id = request["formsubmitid"];
    if (request.path == "/jobs/upload") {
        store(request);
        return text("application/json", R"({"result":"0","showtype":"1"})");
    }
    if (request.path != "/jobs/query") return file(request.path, request);
    std::lock_guard lock(mutex_);
    const size_t held = parts_.contains(id)     ? parts_[id].size()
                        : uploads_.contains(id) ? uploads_[id].size()
                                                : 0;
    return text("application/json", "{\"receivedlength\":\"" + std::to_string(held) + "\"}");
}

Answer Platform::preview(const Request& request) const {
    // An entry of an archive is asked for by its own path.
    const std::string archive = request.field("srcfileurl");
    const std::string path = (archive.empty() ? "" : pathOf(archive) + "/") + pathOf(request.field("url"));
    if (wantsChinese(request))
        if (const auto chinese = previewOf(root_ + "/files/zh/" + path, request)) return *chinese;
    return previewOf(root_ + "/files/" + path, request)
        .value_or(fault(404, "There is no such page of " + path));
}

Answer Platform::ajax(const Request& request) {
    Request direct;
    direct.method = request.field("method") == "2" ? "POST" : "GET";
    direct.body = request.field("content");
    direct.headers = {{"Host", request["Host"]}, {"Accept-Language", request["Accept-Language"]}};
    for (const auto& [key, value] : request.fields())
        if (key.starts_with("c_")) direct.headers.emplace_back(key.substr(2), value);
    return file("/" + pathOf(request.field("url")), direct);
}

/// What any web server would answer; "/echo" tells what it got.
Answer Platform::file(const std::string& path, const Request& request) {
    if (path == "/push/send") {
        const std::string id =
            push_.send(parseMessage(request.body, readFile(root_ + "/pages/message.xhtml")));
        return text("text/plain", id.empty() ? "The app has not subscribed to that channel\n" : id + "\n");
    }
    if (path.starts_with("/echo")) {
        std::string headers;
        for (const auto& [name, value] : request.headers)
            headers += (headers.empty() ? "" : ",") + quoted(name) + ":" + quoted(value);
        return text("application/json; charset=UTF-8", "{\"method\":" + quoted(request.method) +
                                                           ",\"headers\":{" + headers +
                                                           "},\"body\":" + quoted(request.body) + "}");
    }
    const std::string name = pathOf(withoutLanguage(path));
    const std::string found = served(name, request);
    if (found.empty()) return text("text/plain", "There is nothing at " + path + "\n", 404);
    std::string content = read(found, request);
    if (request.method == "POST") insertFields(content, sentFields(request));
    return text(contentType(name), content);
}

std::string Platform::read(const std::string& path, const Request& request) const {
    return prepare(path, readFile(path), request);
}

std::string Platform::prepare(const std::string& name, const std::string& content,
                              const Request& request) const {
    for (const char* ending : {".xhtml", ".js", ".json", ".xml", ".csv"})
        if (name.ends_with(ending)) return prepared(content, readFile(root_ + "/texts/zh.txt"), request);
    return content;
}

void Platform::rememberIn(const std::string& file) {
    std::lock_guard lock(mutex_);
    memory_ = file;
    std::ifstream kept(file);
    std::string app;
    for (size_t times; kept >> app >> times;) fetched_[app] = times;
}

void Platform::forgetClients() {
    std::lock_guard lock(mutex_);
    hasToldClientVersion_ = false;
    fetched_.clear();
    parts_.clear();
    uploads_.clear();
}

std::map<std::string, std::string> Platform::uploads() const {
    std::lock_guard lock(mutex_);
    return uploads_;
}

}  // namespace standin
