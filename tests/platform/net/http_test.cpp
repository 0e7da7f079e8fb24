#include <dlfcn.h>
#include <gtest/gtest.h>
#include <netdb.h>
#include <sys/syscall.h>
#include <unistd.h>
#include <zlib.h>

#include <atomic>
#include <chrono>
#include <set>

#include "platform/device/NSFileManager.h"
#include "platform/net/CookieStore.h"
#include "platform/net/HttpQueue.h"
#include "tests/platform/net/socket_server.h"

/// "two.example" has two addresses, as a company's server with a second machine does.
int getaddrinfo(const char* name, const char* port, const addrinfo* hints, addrinfo** found) {
    static const auto real = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    if (!name || std::string_view(name) != "two.example") return real(name, port, hints, found);
    const int error = real("127.0.0.2", port, hints, found);
    return error ? error : real("127.0.0.1", port, hints, &(*found)->ai_next);
}

static std::atomic<time_t> asleep = 0;  // seconds

/// Of the clocks only this one goes on while the machine sleeps.
int clock_gettime(clockid_t clock, timespec* time) noexcept {
    const int error = int(syscall(SYS_clock_gettime, clock, time));
    if (clock == CLOCK_BOOTTIME) time->tv_sec += asleep;
    return error;
}

namespace {

std::string gzipped(const std::string& text) {
    z_stream stream{};
    deflateInit2(&stream, 9, Z_DEFLATED, 15 + 16, 8, Z_DEFAULT_STRATEGY);
    std::string out(compressBound(text.size()) + 32, '\0');
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(text.data()));
    stream.avail_in = uInt(text.size());
    stream.next_out = reinterpret_cast<Bytef*>(out.data());
    stream.avail_out = uInt(out.size());
    deflate(&stream, Z_FINISH);
    out.resize(stream.total_out);
    deflateEnd(&stream);
    return out;
}

std::string chunked(std::string_view bytes) {
    char size[16];
    snprintf(size, sizeof size, "%zx\r\n", bytes.size());
    return size + std::string(bytes) + "\r\n";
}

void pause(int milliseconds) {
    std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
}

/// Notes what is told, in order.
struct Listener : HttpQueueDelegate, Weakable {
    std::vector<std::string> log;
    std::string data;
    int64_t sent = 0;
    void requestWillRedirect(HttpRequest&, const std::string& to) override {
        log.push_back("redirect " + to);
    }
    void requestReceivedResponseHeader(HttpRequest& request) override {
        log.push_back("headers " + std::to_string(request.responseStatusCode()));
    }
    void requestReceivedData(HttpRequest&, std::string_view bytes) override { data += bytes; }
    void requestSentBytes(HttpRequest&, int64_t bytes) override { sent += bytes; }
    void requestFinished(HttpRequest&) override { log.push_back("finished"); }
    void requestFailed(HttpRequest& request) override {
        log.push_back("failed " + std::to_string(request.error()));
    }
    void queueFinished() override { log.push_back("empty"); }
};

struct Http : testing::Test {
    RunLoop& loop = RunLoop::main();
    Listener listener;
    std::shared_ptr<HttpRequest> request(const std::string& address) {
        auto made = HttpRequest::requestWithURL(*NSURL::URLWithString(address));
        made->setDelegate(&listener);
        return made;
    }
    void run(const std::shared_ptr<HttpRequest>& request) {
        request->startAsynchronous();
        ASSERT_TRUE(loop.settle(300));  // inflating 256 MiB on a busy machine
    }
};

TEST_F(Http, SendsHeadersAndBodyAsTheyWereSet) {
    std::string seen;
    SocketServer server([&](const auto& client, const std::string& wire) {
        seen = wire;
        client.answer("ok");
        return true;
    });
    const auto post = request(server.address("/a?b=1"));
    post->addRequestHeader("cmd", "old");
    post->addRequestHeader("CMD", "new\r\nEvil: 1");
    post->addRequestHeader("session", "");
    post->appendPostData(std::string(3 << 20, 'x'));  // so large a body makes some clients ask first
    run(post);
    const std::string head = seen.substr(0, seen.find("\r\n\r\n") + 2);
    EXPECT_TRUE(head.starts_with("POST /a?b=1 HTTP/1.1\r\n")) << head;
    EXPECT_NE(head.find("\r\ncmd: new  Evil: 1\r\n"), std::string::npos) << head;
    EXPECT_NE(head.find("\r\nsession:\r\n"), std::string::npos) << head;
    EXPECT_EQ(head.find("old"), std::string::npos);
    EXPECT_EQ(head.find("Expect"), std::string::npos);
    EXPECT_EQ(seen.size(), head.size() + 2 + (3 << 20));
    EXPECT_EQ(listener.sent, 3 << 20);
    EXPECT_EQ(post->responseString(), "ok");
}

TEST_F(Http, SendsTheFieldsOfAForm) {
    const std::string file = NSFileManager::temporaryFolder() + "/kest-form.txt";
    NSFileManager::writeFile(file, "file bytes");
    std::string seen;
    SocketServer server([&](const auto& client, const std::string& wire) {
        seen = wire;
        client.answer("");
        return true;
    });
    const auto plain = request(server.address());
    plain->addPostValue("a&b 中", "name");
    plain->addPostValue("", "x=");
    run(plain);
    EXPECT_TRUE(seen.ends_with("\r\n\r\nname=a%26b%20%E4%B8%AD&x%3D=")) << seen;

    NSFileManager::removeItem(file);
    const auto missing = request(server.address());
    missing->setPostBodyFilePath(file);
    run(missing);
    EXPECT_EQ(listener.log.back(), "failed " + std::to_string(HttpErrorFile));
}

TEST_F(Http, InflatesAStreamedAnswerPieceByPiece) {
    std::string text;
    for (int i = 0; i < 20000; ++i) text += std::to_string(i) + ",";
    SocketServer server([&](const auto& client, const std::string& wire) {
        EXPECT_NE(wire.find("Accept-Encoding: gzip"), std::string::npos);
        const std::string packed = gzipped(text);
        client.send("HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\nContent-Encoding: gzip\r\n\r\n");
        for (size_t i = 0; i < packed.size(); i += 5000) {
            client.send(chunked(std::string_view(packed).substr(i, 5000)));
            pause(2);
        }
        client.send("0\r\n\r\n");
        return true;
    });
    const auto get = request(server.address());
    get->setStreamsResponse(true);
    run(get);
    EXPECT_EQ(listener.data, text);
    EXPECT_TRUE(get->responseBody().empty());
    EXPECT_EQ(listener.log, (std::vector<std::string>{"headers 200", "finished"}));
}

TEST_F(Http, OnlyWhatIsCompressedIsInflated) {
    const struct {
        const char* name;
        bool isCompressed;
    } cases[] = {
        {"UTF-8", false}, {"identity", false}, {"none", false}, {"GZip", true}, {"identity, gzip", true}};
    for (const auto& [name, isCompressed] : cases) {
        SCOPED_TRACE(name);
        SocketServer server([&](const auto& client, const std::string& wire) {
            const std::string encoding = "Content-Encoding: " + std::string(name) + "\r\n",
                              body = isCompressed ? gzipped("an answer") : "an answer";
            if (wire.starts_with("GET /chunked"))
                client.send("HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n" + encoding + "\r\n" +
                            chunked(body) + "0\r\n\r\n");
            else
                client.answer(body, encoding);
            return true;
        });
        for (const char* path : {"/", "/chunked"}) {
            const auto get = request(server.address(path));
            run(get);
            EXPECT_EQ(get->error(), HttpErrorNone);
            EXPECT_EQ(get->responseBody(), "an answer");
            EXPECT_EQ(get->isCompressed(), isCompressed);
        }
    }
}

TEST_F(Http, InflatingIntoMemoryHasAnEnd) {
    const std::string packed = gzipped(std::string(HttpRequest::MostInMemory + 1, ' '));
    SocketServer server([&](const auto& client, const std::string&) {
        client.send("HTTP/1.1 200 OK\r\nContent-Encoding: gzip\r\nContent-Length: " +
                    std::to_string(packed.size()) + "\r\n\r\n" + packed);
        return true;
    });
    const auto get = request(server.address());
    run(get);
    EXPECT_EQ(get->error(), HttpErrorTooLarge);
    EXPECT_TRUE(get->responseBody().empty());
}

TEST_F(Http, ALargeDownloadWaitsForASlowReader) {
    const std::string block(1 << 20, 'd');
    SocketServer server([&](const auto& client, const std::string&) {
        client.send("HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(24 << 20) + "\r\n\r\n");
        for (int i = 0; i < 24; ++i) client.send(block);
        return true;
    });
    const auto get = request(server.address());
    get->setStreamsResponse(true);
    get->startAsynchronous();
    pause(300);  // the main thread is busy; what has come meanwhile must wait at the server
    ASSERT_TRUE(loop.settle(120));
    EXPECT_EQ(listener.data.size(), size_t(24 << 20));
    EXPECT_EQ(listener.log.back(), "finished");
}

TEST_F(Http, FailuresAreToldOnceWithTheirKind) {
    SocketServer server([&](const auto& client, const std::string& wire) {
        if (wire.starts_with("GET /cut")) {
            client.send("HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nonly this");
            return false;
        }
        if (wire.starts_with("GET /unended")) {
            client.send("HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n" + chunked("only this"));
            return false;
        }
        if (wire.starts_with("GET /loop")) client.answer("", "Location: /loop\r\n", 302);
        if (wire.starts_with("GET /local")) client.answer("", "Location: file:///etc/passwd\r\n", 302);
        if (wire.starts_with("GET /missing")) client.answer("no such page", "", 404);
        return true;  // to anything else it says nothing
    });
    const struct {
        const char* path;
        HttpError error;
        int status;
    } cases[] = {{"/cut", HttpErrorConnection, 200}, {"/silent", HttpErrorTimeOut, 0},
                 {"/loop", HttpErrorRedirects, 0},   {"/local", HttpErrorAddress, 0},
                 {"/missing", HttpErrorNone, 404},   {"/unended", HttpErrorConnection, 200}};
    for (const auto& row : cases) {
        listener.log.clear();
        const auto get = request(server.address(row.path));
        get->setTimeOutSeconds(row.error == HttpErrorTimeOut ? 0.5 : 120);
        run(get);
        EXPECT_EQ(get->error(), row.error) << row.path << " " << get->errorText();
        EXPECT_EQ(get->responseStatusCode(), row.status) << row.path;
        const std::string end = row.error ? "failed " + std::to_string(row.error) : "finished";
        EXPECT_EQ(std::count(listener.log.begin(), listener.log.end(), end), 1) << row.path;
        EXPECT_EQ(listener.log.back(), end) << row.path;
    }
}

TEST_F(Http, AWrongProxyIsToldWithoutItsPassword) {
    for (const char* proxy : {"http://ann:Se/cret9@p:1", "ann:Se cret9@p:1", "htp://ann:Secret9@p:1"}) {
        setenv("http_proxy", proxy, 1);
        const auto get = request("http://two.example");
        run(get);
        EXPECT_EQ(get->error(), HttpErrorConnection);
        EXPECT_NE(get->errorText().find("proxy"), std::string::npos);
        EXPECT_EQ(get->errorText().find("cret9"), std::string::npos) << get->errorText();
    }
    unsetenv("http_proxy");
}

TEST_F(Http, ARedirectTellsAnotherHostOnlyWhatAnybodyMayKnow) {
    std::map<std::string, std::string> seen;
    std::string foreign;
    SocketServer server([&](const auto& client, const std::string& wire) {
        const std::string path = wire.substr(4, wire.find(' ', 4) - 4);
        seen[path] = wire;
        if (path == "/away")
            client.answer("", "Location: " + foreign + "\r\n", 302);
        else if (path == "/near")
            client.answer("", "Location: end\r\n", 302);
        else
            client.answer("");
        return true;
    });
    const std::string own = server.address(), other = "http://localhost" + own.substr(own.rfind(':'));
    struct Case {
        const char* path;
        std::vector<std::string> ownHosts;
        bool isTold;
    };
    for (const Case& c :
         {Case{"/near", {}, true}, Case{"/away", {}, false}, Case{"/away", {"LOCALHOST"}, true}}) {
        foreign = other + "end";
        seen.clear();
        const auto get = request(own + (c.path + 1));
        get->addRequestHeader("esn", "123");
        get->addRequestHeader("Accept-Language", "en");
        get->setOwnHosts(c.ownHosts);
        run(get);
        EXPECT_EQ(get->responseStatusCode(), 200) << get->errorText();
        EXPECT_NE(seen[c.path].find("esn: 123"), std::string::npos);
        EXPECT_EQ(seen["/end"].find("esn: 123") != std::string::npos, c.isTold) << c.path;
        EXPECT_NE(seen["/end"].find("Accept-Language: en"), std::string::npos) << c.path;
    }
}

TEST_F(Http, APostIsNeverSentTwice) {
    // The server takes the second request of a connection and hangs up.
    std::mutex mutex;
    std::map<std::string, int> taken;
    SocketServer server([&](const auto& client, const std::string& wire) {
        const std::lock_guard lock(mutex);
        const bool isFirst = wire.find("/first") != std::string::npos;
        const int count = ++taken[wire.substr(0, wire.find(' '))];
        if (isFirst || count > 1) client.answer("");
        return isFirst;
    });
    for (const char* method : {"GET", "POST"}) {
        run(request(server.address("/first")));
        taken.clear();
        const auto second = request(server.address("/second"));
        second->setMethod(method);
        run(second);
        const bool posts = method == std::string("POST");
        EXPECT_EQ(taken[method], posts ? 1 : 2);
        EXPECT_EQ(second->error(), posts ? HttpErrorConnection : HttpErrorNone) << method;
    }
}

TEST_F(Http, WhatAServerSendsBehindAnAnswerIsNotTheNextOne) {
    const std::string answer = "HTTP/1.1 200 X\r\nContent-Length: 5\r\n\r\nstale";
    const struct {
        const char *method, *path, *told;
        int kept;  // connections; the library tries six of them
    } cases[] = {{"GET", "/a", "GET /a", 8}, {"POST", "/b", "POST /b", 8}, {"POST", "/on", "GET /there", 4}};
    for (const std::string& surplus : {std::string("\r\n"), answer, answer.substr(0, 20)}) {
        for (const auto& c : cases) {
            std::atomic<int> taken = 0, spoilt = 0;
            SocketServer server([&](const auto& client, const std::string& wire) {
                ++taken;
                while (taken < c.kept) pause(1);  // each gets a connection of its own
                const bool leadsOn = wire.find("/on") != std::string::npos;
                client.answer(wire.substr(0, wire.find(" HTTP")), leadsOn ? "Location: /there\r\n" : "",
                              leadsOn ? 302 : 200);
                pause(20);  // the answer has been read
                if (!leadsOn) client.send(surplus);
                ++spoilt;
                return true;
            });
            for (int i = 0; i < c.kept; ++i) request(server.address())->startAsynchronous();
            ASSERT_TRUE(loop.settle(10));
            while (spoilt < c.kept) pause(1);
            const auto next = request(server.address(c.path));
            next->setMethod(c.method);
            run(next);
            EXPECT_EQ(next->responseBody(), c.told) << surplus << next->errorText();
            EXPECT_EQ(taken, c.kept + (c.path == std::string("/on") ? 2 : 1)) << surplus << c.path;
        }
    }
}

TEST_F(Http, WhoMayAnswerLateIsStillReachedSoon) {
    SocketServer server([](const auto&, const std::string&) { return true; });
    const auto get = request("https" + server.address().substr(4));  // it never answers the greeting
    get->setTimeOutSeconds(20);
    get->setConnectTimeOutSeconds(0.5);
    const double start = RunLoop::machineTime();
    run(get);
    EXPECT_EQ(get->error(), HttpErrorTimeOut) << get->errorText();
    EXPECT_LT(RunLoop::machineTime() - start, 10);
}

TEST_F(Http, AServersSecondMachineIsReachedWhileTheFirstOneIsDead) {
    SocketServer server([](const auto& client, const std::string&) {
        client.answer("second");
        return true;
    });
    const std::string port = server.address("").substr(server.address("").rfind(':') + 1);
    sockaddr_in first{};
    first.sin_family = AF_INET;
    first.sin_port = htons(uint16_t(std::stoi(port)));
    inet_pton(AF_INET, "127.0.0.2", &first.sin_addr);
    const auto* const there = reinterpret_cast<const sockaddr*>(&first);
    const int dead = socket(AF_INET, SOCK_STREAM, 0);
    ASSERT_EQ(bind(dead, there, sizeof first) + listen(dead, 0), 0);
    int callers[3];  // for more it has no room, and says nothing to them
    for (int& caller : callers) {
        caller = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0);
        connect(caller, there, sizeof first);
    }
    setenv("no_proxy", "two.example", 1);
    const auto get = request("http://two.example:" + port);
    get->setTimeOutSeconds(3);
    run(get);
    EXPECT_EQ(get->responseBody(), "second") << get->errorText();
    unsetenv("no_proxy");
    for (const int caller : callers) close(caller);
    close(dead);
}

// As after a change from one network to another, or after a night.
TEST_F(Http, NothingWaitsForAKeptConnectionThatLeadsNowhere) {
    SocketServer server([](const auto& client, const std::string&) {
        thread_local bool isUsed = false;  // each connection has its thread
        if (!std::exchange(isUsed, true)) client.answer("");
        return true;
    });
    run(request(server.address()));
    pause(4100);
    for (const char* next : {"after a pause", "after the machine's sleep", "soon after that"}) {
        const auto get = request(server.address());
        get->setTimeOutSeconds(2);
        run(get);
        EXPECT_EQ(get->error(), HttpErrorNone) << next;
        if (asleep == 0) asleep = 8 * 3600;
    }
}

TEST_F(Http, FiftyUploadsInARowAllArrive) {
    std::mutex mutex;
    std::vector<std::string> bodies;
    int now = 0, most = 0;
    SocketServer server([&](const auto& client, const std::string& wire) {
        bool stays = true;
        {
            std::lock_guard lock(mutex);
            most = std::max(most, ++now);
            bodies.push_back(wire.substr(wire.find("\r\n\r\n") + 4));
            stays = bodies.size() % 10 != 0;  // now and then a connection ends, as busy servers do
        }
        pause(1);
        client.answer("{}", stays ? "" : "Connection: close\r\n");
        std::lock_guard lock(mutex);
        --now;
        return stays;
    });
    HttpQueue queue;
    queue.setDelegate(&listener);
    for (int i = 0; i < 50; ++i) {
        const auto post = HttpRequest::requestWithURL(*NSURL::URLWithString(server.address()));
        post->appendPostData("upload " + std::to_string(i));
        queue.addRequest(post);
        if (i == 25) queue.setMaxConcurrentOperationCount(4);
    }
    ASSERT_TRUE(loop.settle(120));
    std::sort(bodies.begin(), bodies.end());
    EXPECT_EQ(std::unique(bodies.begin(), bodies.end()) - bodies.begin(), 50);
    EXPECT_EQ(std::count(listener.log.begin(), listener.log.end(), "finished"), 50);
    EXPECT_EQ(listener.log.back(), "empty");
    EXPECT_LE(most, 4);
}

TEST_F(Http, CancelledRequestsEndAsCancelled) {
    SocketServer server([&](const auto& client, const std::string&) {
        client.send("HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nbegin");
        return true;
    });
    HttpQueue queue;
    const auto running = request(server.address()), waiting = request(server.address());
    queue.addRequest(running);
    queue.addRequest(waiting);
    EXPECT_TRUE(loop.runWhile([&] { return running->responseBody().empty(); }, 120));
    EXPECT_EQ(queue.requests().size(), 2u);
    queue.cancelAllOperations();
    ASSERT_TRUE(loop.settle(120));
    EXPECT_EQ(listener.log, (std::vector<std::string>{"headers 200", "failed 4", "failed 4"}));
    EXPECT_TRUE(queue.requests().empty());
}

/// Or the client would send an order again that has arrived.
TEST_F(Http, ACancelledPostTellsThatAllOfItHasLeft) {
    std::atomic<bool> hasArrived = false;
    SocketServer server([&](const auto&, const std::string&) { return hasArrived = true; });
    const auto post = request(server.address());
    post->appendPostData("order");
    post->startAsynchronous();
    for (int tries = 0; tries < 5000 && !hasArrived; ++tries) pause(2);  // the main thread is busy meanwhile
    post->cancel();
    ASSERT_TRUE(loop.settle(300));
    EXPECT_EQ(post->error(), HttpErrorCancelled);
    EXPECT_EQ(post->totalBytesSent(), 5);
}

TEST_F(Http, CookiesAreKeptAcrossRedirectsAndRequests) {
    std::vector<std::string> seen;
    SocketServer server([&](const auto& client, const std::string& wire) {
        const size_t at = wire.find("Cookie: ");
        seen.push_back(at == std::string::npos ? "" : wire.substr(at + 8, wire.find("\r\n", at) - at - 8));
        if (wire.starts_with("GET /login"))
            client.answer("", "Set-Cookie: JSESSIONID=42; Path=/; HttpOnly\r\nLocation: /home\r\n", 302);
        else
            client.answer("home");
        return true;
    });
    auto& store = NSHTTPCookieStorage::sharedHTTPCookieStorage();
    store.clearSession();
    int changes = 0;
    store.setChangeHandler([&](bool) { ++changes; });
    run(request(server.address("/login")));
    EXPECT_EQ(listener.log, (std::vector<std::string>{"redirect /home", "headers 200", "finished"}));
    run(request(server.address("/home")));
    EXPECT_EQ(changes, 1) << "web pages hear of the login, and of nothing else";
    store.setChangeHandler(nullptr);
    const NSURL url = *NSURL::URLWithString(server.address("/x"));
    ASSERT_EQ(store.cookiesForURL(url).size(), 1u);
    EXPECT_EQ(store.cookiesForURL(url)[0].value, "42");
    store.setCookie({"lang", "zh", "", "/x"}, url);
    const auto without = request(server.address("/x"));
    without->setUseCookies(false);
    run(without);
    run(request(server.address("/x")));
    for (const NSHTTPCookie& cookie : store.cookiesForURL(url)) store.deleteCookie(cookie);
    run(request(server.address("/x")));
    EXPECT_EQ(seen, (std::vector<std::string>{"", "JSESSIONID=42", "JSESSIONID=42", "",
                                              "lang=zh; JSESSIONID=42", ""}));
}

TEST_F(Http, AnAnswerToAnOldSessionReplacesOnlyByALoginTheOneThatHasBegunSince) {
    auto& store = NSHTTPCookieStorage::sharedHTTPCookieStorage();
    std::string seen;
    SocketServer server([&](const auto& client, const std::string& wire) {
        if (wire.starts_with("GET /old")) {
            store.setCookie({"session", "new", "127.0.0.1"}, *NSURL::URLWithString("http://127.0.0.1/"));
            client.answer("", "Set-Cookie: session=late; Path=/\r\nLocation: /next\r\n", 302);
        } else {
            seen = wire.substr(wire.find("Cookie: "));
            client.answer("", "Set-Cookie: more=1; Path=/\r\n");
        }
        return true;
    });
    for (const bool mayLogIn : {false, true}) {
        store.clearSession();
        const auto asked = request(server.address("/old"));
        asked->setMayLogIn(mayLogIn);
        run(asked);
        EXPECT_TRUE(seen.starts_with(mayLogIn ? "Cookie: session=late" : "Cookie: session=new")) << seen;
        EXPECT_EQ(store.cookies().size(), 2u) << "the next answer counts again";
    }
    store.clearSession();
}

TEST_F(Http, AnAnswerToAnOldSessionChangesWhatNobodyElseHasChangedSince) {
    auto& store = NSHTTPCookieStorage::sharedHTTPCookieStorage();
    const NSURL url = *NSURL::URLWithString("http://127.0.0.1/");
    SocketServer server([&](const auto& client, const std::string&) {
        store.setCookie({"balancer", "2", "127.0.0.1"}, url);
        store.deleteCookie({"left", "1", "127.0.0.1"});
        std::string headers;
        for (const char* cookie : {"balancer=3", "left=2", "secure=2", "old=; Max-Age=0", "older=; Max-Age=0",
                                   "session=; Max-Age=0", "session=Ann", "more=1; Path=/x"})
            headers += std::string("Set-Cookie: ") + cookie + "\r\n";
        client.answer("", headers);
        return true;
    });
    store.clearSession();
    for (const std::string name : {"balancer", "left", "secure", "old", "older", "session"})
        store.setCookie({.name = name, .value = "1", .domain = "127.0.0.1", .secure = name == "secure"}, url);
    const auto asked = request(server.address("/"));
    asked->setMayLogIn(false);
    run(asked);
    std::set<std::string> left;
    for (const NSHTTPCookie& cookie : store.cookies())
        left.insert(cookie.name + "=" + cookie.value + " " + cookie.domain + cookie.path);
    EXPECT_EQ(left, (std::set<std::string>{"balancer=2 127.0.0.1/", "secure=1 127.0.0.1/",
                                           "session=Ann 127.0.0.1/", "more=1 127.0.0.1/x"}));
    store.clearSession();
}

TEST_F(Http, AWorkerRunsARequestToItsEnd) {
    SocketServer server([&](const auto& client, const std::string& wire) {
        const bool range = wire.find("Range: bytes=5-") != std::string::npos;
        client.answer(range ? "56789" : "0123456789", range ? "Content-Range: bytes 5-9/10\r\n" : "",
                      range ? 206 : 200);
        return true;
    });
    std::string body;
    int status = 0;
    std::thread([&] {  // the main thread stands still meanwhile
        const auto get = HttpRequest::requestWithURL(*NSURL::URLWithString(server.address()));
        get->addRequestHeader("Range", "bytes=5-");
        get->startSynchronous();
        body = get->responseString();
        status = get->responseStatusCode();
    })
        .join();
    EXPECT_EQ(body, "56789");
    EXPECT_EQ(status, 206);
}

}  // namespace
