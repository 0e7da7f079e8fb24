// The FTP server, spoken to line by line and by clients that others wrote.
#include <fcntl.h>
#include <sys/stat.h>

#include <filesystem>

#include "Classes/wifiFtp/server/FtpListing.h"
#include "Classes/wifiFtp/server/FtpServer.h"
#include "os/db/DataBase.h"
#include "platform/device/DeviceRecord.h"
#include "platform/device/NSRegularExpression.h"
#include "platform/device/NSString.h"
#include "support/StorageRoot.h"

namespace {

constexpr double Long = 240;
const StopSignal never;

std::string allOf(TcpSocket& socket) {
    std::string all;
    char block[4096];
    for (long count; (count = socket.read(block, sizeof block, Long)) > 0;) all.append(block, count);
    return all;
}

struct Peer {
    explicit Peer(const FtpServer& server, const char* address = "127.0.0.1")
        : socket(TcpSocket::connect(address, server.portNumber(), never, Long)), greeting(reply()) {}
    std::string reply() {
        std::string line;
        for (char c; socket.read(&c, 1, Long) == 1 && c != '\n';)
            if (c != '\r') line += c;
        return line;
    }
    std::string ask(const std::string& line) {
        socket.write(line + "\r\n", Long);
        return reply();
    }
    TcpSocket passive() {
        const std::string offer = ask("EPSV");
        return TcpSocket::connect("127.0.0.1", std::atoi(offer.c_str() + offer.find("|||") + 3), never, Long);
    }
    /// Each command, and how its reply begins.
    void expect(std::initializer_list<std::pair<std::string, std::string>> dialogue) {
        for (const auto& [line, start] : dialogue)
            EXPECT_EQ(ask(line).substr(0, start.size()), start) << line;
    }
    TcpSocket socket;
    std::string greeting;
};

struct Login : Weakable, FtpServerDelegate {
    bool getIsAnonymous() const override { return false; }
    std::string getFtpUserName() const override { return "ann"; }
    std::string getFtpPWD() const override { return "secret"; }
};

class Ftp : public StorageRoot {
  public:
    static std::string outside() { return NSFileManager::documentsFolder(); }
    static std::string names(const std::string& folder) {
        std::string all;
        const auto contents = NSFileManager::contentsOfFolder(file(folder));
        for (const std::string& name : *contents) all += name + ";";
        return all;
    }
    FtpServer server{0, root()};
};

TEST_F(Ftp, CommandsGetTheirReplies) {
    write("a/-old.txt", "12345");
    write("a/keep", std::string(20000, 'x'));
    write("a/huge", "");
    std::filesystem::resize_file(file("a/huge"), 5'000'000'000);
    Peer peer(server);
    EXPECT_EQ(peer.greeting, "220 Marlix server ready.");
    peer.expect({{"\r\nnoop", "200 NOOP command successful."},
                 {"RMD a", "500 'RMD': command not understood."},
                 {"OPTS UTF8 ON", "502 Unknown command 'UTF8 ON'"},
                 {"\xff\xfe junk", "501"},
                 {std::string("DELE a\0b", 8), "501"},
                 {"PORT 1,2,3", "501"},
                 {"EPRT |1|127.0.0.1|70000|", "501"},
                 {"LIST", "425"},
                 {"CDUP", "250 CDUP command successful."},
                 {"CWD a/keep", "550 CWD failed."},
                 {"CWD a", "250"},
                 {"PWD", "257 \"/a/\" is the current directory."},
                 {"SIZE keep", "213 20000"},
                 {"SIZE huge", "213 5000000000"},
                 {"DELE huge", "250"},
                 {"SIZE /a", "550 /a: Not a plain file."},
                 {"RETR /a", "550 /a: Not a plain file."},
                 {"DELE", "501"},
                 {"DELE -old.txt", "250"},
                 {"DELE ..", "550 DELE command unsuccessful."},
                 {"DELE /", "550"},
                 {"RNTO b", "550 RNTO command failed."},
                 {"MKD b/c d", "250"},
                 {"MKD b", "550 Error b exists"},
                 {"RNFR b", "350"},
                 {"RNTO keep", "550"},
                 {"RNTO e", "250"},
                 {"QUIT", "221- "}});
    EXPECT_EQ(allOf(peer.socket), "221 Thank you for using the FTP service on localhost.\r\n");
    EXPECT_EQ(names("a") + names("a/e"), "e;keep;c d;");
}

TEST_F(Ftp, AClientThatWritesInGbkReadsTheSame) {
    const auto gbk = [](const char* text) { return NSString::encode(text, "gbk").value(); };
    Peer older(server), other(server);
    older.expect({{gbk("MKD 月报表"), "250"},
                  {gbk("MKD 图片"), "250"},
                  {gbk("CWD 图片"), "250"},
                  {"PWD", gbk("257 \"/图片/\"")},
                  {"CWD /月报表", "250"}});  // read before
    const auto listing = [](Peer& peer) {
        TcpSocket data = peer.passive();
        peer.expect({{"LIST /", "150"}});
        return allOf(data);
    };
    EXPECT_NE(listing(older).find(gbk(" 月报表\n")), std::string::npos);
    EXPECT_NE(listing(other).find(" 月报表\n"), std::string::npos);
}

TEST_F(Ftp, NoNameLeadsOutOfTheFolder) {
    NSFileManager::writeFile(outside() + "/secret", "s");
    write("own", "o");
    write(".private/secret", "s");
    std::filesystem::create_symlink(outside(), file("out"));
    std::filesystem::create_symlink(outside() + "/secret", file("link"));
    Peer peer(server);
    for (const std::string name : {"../secret", "/../secret", "out/secret", "none/../out/secret", "link",
                                   ".private/secret", "own/..//.private", "/.private/"})
        for (const char* word : {"RETR ", "SIZE ", "DELE ", "RNFR ", "LIST ", "LIST -la ", "STOR ", "CWD "})
            peer.expect({{"EPSV", "229"}, {word + name, "55"}});
    peer.expect({{"CWD ..", "550"},
                 {"CWD out", "550"},
                 {"MKD out/new", "550"},
                 {"MKD ../Vantro2", "550"},
                 {"SIZE " + outside() + "/secret", "550"},
                 {"RNFR own", "350"},
                 {"RNTO out/own", "550"}});
    EXPECT_EQ(names("..") + read("../secret"), "Vantro;secret;s");
}

TEST_F(Ftp, ALinkThatIsMovedInBetweenRnfrAndRntoLeadsNowhere) {
    NSFileManager::writeFile(outside() + "/secret", "s");
    write("decoy/out/secret", "d");
    write("real/a", "");
    std::filesystem::create_symlink(outside(), file("real/out"));
    Peer thief(server);
    thief.expect({{"RNFR decoy/out/secret", "350"}});
    Peer(server).expect({{"DELE decoy", "250"}, {"RNFR real", "350"}, {"RNTO decoy", "250"}});
    thief.expect({{"RNTO loot", "550"}});
    EXPECT_EQ(read("../secret"), "s");
}

TEST_F(Ftp, ADatabaseThatIsRenamedKeepsItsNewestRows) {
    DataBase open, renamed;
    ASSERT_TRUE(open.openOwnFile(file("a.db3"), true));
    ASSERT_TRUE(open.executeUpdate("create table t(x)") && open.executeUpdate("insert into t values(1)"));
    Peer(server).expect({{"RNFR a.db3", "350"}, {"RNTO b.db3", "250"}});
    ASSERT_TRUE(renamed.openOwnFile(file("b.db3"), false));
    EXPECT_EQ(renamed.executeQuery("select x from t")->length(), 2) << "the row, and the names";
}

TEST_F(Ftp, TheSizeOfADatabaseInUseIsThatOfWhatComes) {
    DataBase open;
    ASSERT_TRUE(open.openOwnFile(file("a.db3"), true));
    ASSERT_TRUE(open.executeUpdate("create table t(x)") && open.executeUpdate("insert into t values(1)"));
    Peer peer(server);
    const std::string size = peer.ask("SIZE a.db3");  // curl reads no further
    TcpSocket data = peer.passive();
    peer.expect({{"RETR a.db3", "150"}});
    EXPECT_EQ(size, "213 " + std::to_string(allOf(data).size()));
}

TEST_F(Ftp, WhatABrowserPostsIsNotObeyed) {
    write("a", "kept");
    Peer browser(server);
    browser.socket.write("POST / HTTP/1.1\r\nHost: a\r\n\r\nDELE a\r\nQUIT\r\n", Long);
    allOf(browser.socket);
    EXPECT_EQ(read("a"), "kept");
}

TEST_F(Ftp, NameAndPasswordMustBothMatch) {
    Login login;
    const FtpServer closed(0, root(), &login);
    Peer(closed).expect({{"PWD", "530"},
                         {"PASS secret", "530"},
                         {"USER bob", "332 User name required bob"},
                         {"PASS secret", "530 User bob cannot log in."},
                         {"USER ann", "331 Password required for ann."},
                         {"PASS Secret", "530"},
                         {"MKD a", "530"},
                         {"PASS secret", "230 User ann logged in."},
                         {"MKD a", "250"},
                         {"USER bob", "332"},
                         {"DELE a", "530"}});
}

TEST(FtpGuesses, MakeTheirAddressWaitLongerAndLonger) {
    FtpGuesses guesses;
    double last = -1;
    for (int i = 0; i < 12; ++i) {
        const double wait = guesses.waitFor("192.168.1.5");
        EXPECT_GT(wait, last) << i;
        last = wait;
    }
    EXPECT_GT(last, 120);
    EXPECT_EQ(guesses.waitFor("192.168.1.6"), 0);
    guesses.wasRight("192.168.1.5");
    EXPECT_EQ(guesses.waitFor("192.168.1.5"), 0);
}

TEST(FtpGuesses, ANewAddressInTheSameNetworkIsNoNewGuesser) {
    FtpGuesses guesses;
    EXPECT_EQ(guesses.waitFor("fe80::1%eth0"), 0);
    EXPECT_EQ(guesses.waitFor("fd00:5::1"), 0);
    EXPECT_EQ(guesses.waitFor("fd00:6::1"), 0);
    EXPECT_GT(guesses.waitFor("fe80::a:2%eth0"), 0);
    EXPECT_GT(guesses.waitFor("fd00:5::ffff:2"), 0);
    EXPECT_EQ(guesses.countOf("fd00:5::3"), 2);
}

TEST_F(Ftp, AnUploadThatBreaksOffLeavesTheOldFile) {
    write("d/a", "old");
    for (const bool cancels : {true, false}) {
        Peer peer(server);
        TcpSocket data = peer.passive();
        peer.expect({{"STOR d/a", "150"}});
        data.write("half", Long);
        if (cancels)
            peer.socket.write("ABOR\r\n", Long);
        else
            peer.socket.close();
        data.close();
        EXPECT_EQ(peer.reply().substr(0, 3), cancels ? "426" : "");
    }
    Peer stopped(server);
    const TcpSocket data = stopped.passive();
    stopped.expect({{"STOR d/a", "150"}});
    server.stopFtpServer();
    EXPECT_EQ(names("d") + read("d/a"), "a;old");
}

TEST_F(Ftp, EveryWayOfSayingAbortCancelsAnUploadAndKeepsTheSession) {
    write("a", "old");
    NSFileManager::writeFile(outside() + "/abort.py", R"py(
import ftplib, socket, sys
f = ftplib.FTP(); f.connect('127.0.0.1', int(sys.argv[1]), 60)
for urgent, plain in ((b'\xff\xf4\xff', b'\xf2ABOR\r\n'), (b'ABOR\r\n', b''), (b'', b'abor\n')):
    f.sock.setsockopt(socket.IPPROTO_TCP, socket.TCP_NODELAY, 1)
    data = f.transfercmd('STOR a'); data.sendall(b'half')
    if urgent: f.sock.sendall(urgent, socket.MSG_OOB)
    if plain: f.sock.sendall(plain)
    data.close()
    assert f.getline().startswith('426'), (urgent, plain)
    f.getline(); f.voidcmd('NOOP')
)py");
    const std::string run = "python3 " + outside() + "/abort.py " + std::to_string(server.portNumber());
    EXPECT_EQ(std::system(run.c_str()), 0);
    EXPECT_EQ(read("a"), "old");
}

TEST_F(Ftp, DataGoesOnlyToTheClientsOwnMachine) {
    write("a", "content");
    Peer peer(server);
    TcpSocket own = TcpSocket::listen("127.0.0.1", 0, never);
    const std::string bytes =
        std::to_string(own.localPort() / 256) + "," + std::to_string(own.localPort() % 256);
    for (const std::string& elsewhere : {"EPRT |1|10.1.2.3|" + std::to_string(own.localPort()) + "|",
                                         "LPRT 6,16,32,1,0,0,0,0,0,0,0,0,0,0,0,0,0,9,2," + bytes}) {
        peer.expect({{elsewhere, "2"}, {"RETR a", "150"}});
        TcpSocket data = own.accept(Long);
        EXPECT_EQ(allOf(data) + peer.reply(), "content226 Transfer complete.");
    }

    const std::string offer = peer.ask("EPSV");
    const std::string port = std::to_string(std::atoi(offer.c_str() + offer.find("|||") + 3));
    peer.expect({{"RETR a", "150"}});
    for (const std::string from : {"127.0.0.9", "127.0.0.1"}) {
        const std::string fetch = "python3 -c \"import socket;print(socket.create_connection(('127.0.0.1'," +
                                  port + "),60,('" + from + "',0)).recv(99))\" >> " + file("got");
        ASSERT_EQ(std::system(fetch.c_str()), 0);
    }
    EXPECT_EQ(read("got"), "b''\nb'content'\n");
}

TEST_F(Ftp, SilentAndEndlessPeersAreLetGo) {
    const FtpServer hasty(0, root(), {}, {.command = 0.05, .data = 60}), noData(0, root(), {}, {60, 0.05});
    EXPECT_EQ(Peer(hasty).reply(), "421 Timeout.");
    Peer absent(noData), endless(server);
    absent.expect({{"PASV", "227 Entering Passive Mode (127,0,0,1,"}, {"LIST", "150"}});
    EXPECT_EQ(absent.reply(), "425 Can't open data connection.");
    endless.socket.write(std::string(8193, 'x'), Long);
    EXPECT_EQ(endless.reply(), "421 Line too long.");
}

TEST_F(Ftp, AListingHasTheLongForm) {
    DeviceRecord::current().timeZone = "Asia/Shanghai";
    write("l/e\u0301 x", "12345");
    write("l/.hidden", "");
    write("m/sub/.a", "");
    write("m/sub/b", "");
    chmod(file("l/e\u0301 x").c_str(), 0602);
    const timespec times[2] = {{1394000000, 0}, {1394000000, 0}};
    utimensat(AT_FDCWD, file("l/e\u0301 x").c_str(), times, 0);
    EXPECT_TRUE(matchesWhole(createList(file("l")),
                             "total 1\r\n-rw-----w-     1 .{12,} .{12,} {10}5 Mar 05 14:13 \u00e9 x\n"))
        << createList(file("l"));
    EXPECT_EQ(createList(file("l/e\u0301 x")), createList(file("l")));
    EXPECT_TRUE(matchesWhole(createList(file("m")), "total 1\r\nd.{9}     2 .* sub\n"));
    Peer(server).expect({{"SIZE l/\u00e9 x", "213 5"}});
    DeviceRecord::current().timeZone.clear();
}

/// Each makes a folder, puts a file, renames, lists and fetches it, and deletes a second one. All run at
/// once.
TEST_F(Ftp, ClientsOfOthersWorkPassiveAndActive) {
    const char* script = R"sh(
export LC_ALL=C.UTF-8; unset ftp_proxy all_proxy; U=ftp://127.0.0.1:$1
head -c 3000000 /dev/urandom > source
by_curl() {
    c="curl -sS -u ann:secret $2"; d="$U/$1%20%E5%A4%B9"
    $c --ftp-create-dirs -T source "$d/a%20b" && $c -T source "$d/gone" &&
    $c -Q "RNFR $1 夹/a b" -Q "RNTO $1 夹/文 件" -Q "DELE $1 夹/gone" "$d/" > $1.list &&
    $c "$d/%E6%96%87%20%E4%BB%B6" > $1.back
}
by_lftp() {
    lftp -c "set cmd:fail-exit on; set net:max-retries 1; set ftp:passive-mode $2; open -u ann,secret $U
        mkdir '$1 夹'; cd '$1 夹'; put source -o 'a b'; put source -o gone; mv 'a b' '文 件'; rm gone
        cls -1 > $1.list; get '文 件' -o $1.back"
}
by_python() {
    python3 - $1 $2 $3 <<'END'
import ftplib, sys
name, passive, port = sys.argv[1:]
f = ftplib.FTP(); f.connect('127.0.0.1', int(port)); f.login('ann', 'secret'); f.set_pasv(passive == 'on')
f.mkd(name + ' 夹'); f.cwd(name + ' 夹')
for each in ('a b', 'gone'): f.storbinary('STOR ' + each, open('source', 'rb'))
f.rename('a b', '文 件'); f.delete('gone')
with open(name + '.list', 'w') as out: f.dir(out.write)
with open(name + '.back', 'wb') as out: f.retrbinary('RETR 文 件', out.write)
f.quit()
END
}
by_curl c1 & by_curl c2 --disable-epsv & by_curl c3 "-P -" & by_curl c4 "-P - --disable-eprt" &
by_lftp l1 on & by_lftp l2 off & by_python p1 on $1 & by_python p2 off $1 & wait
for n in c1 c2 c3 c4 l1 l2 p1 p2; do
    cmp source $n.back && grep -q '文 件' $n.list && [ "$(ls -A "Vantro/$n 夹")" = '文 件' ] || { echo $n; exit 1; }
done
)sh";
    Login login;
    const FtpServer closed(0, root(), &login);
    NSFileManager::writeFile(outside() + "/clients.sh", script);
    const std::string run = "cd " + outside() + " && bash clients.sh " + std::to_string(closed.portNumber());
    EXPECT_EQ(std::system(run.c_str()), 0);
}

}  // namespace
