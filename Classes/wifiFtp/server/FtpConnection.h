// One client of the FTP server: reads its commands and answers them, on the thread that calls run.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "Classes/wifiFtp/server/FtpDataConnection.h"
#include "Classes/wifiFtp/server/FtpFolder.h"
#include "Classes/wifiFtp/server/FtpServer.h"

class FtpConnection {
  public:
    FtpConnection(TcpSocket socket, const FtpSite& site)
        : connectionSocket_(std::move(socket)), site_(site), folder_(site.baseDir) {}
    /// Until the client leaves or falls silent, or the server stops.
    void run();

  private:
    using Text = const std::string&;
    /// A handler gets the rest of its line and answers the last reply.
    using Reply = std::string;
    struct Handler;
    static const Handler* handlerNamed(Text name);

    std::optional<std::string> readLine();
    Reply answer(Text line);
    void send(Text reply);
    std::string inUtf8(Text argument);
    std::string asClientWrites(Text text) const;

    // ---- the session
    Reply doUser(Text name);
    Reply doPass(Text password);
    Reply doQuit(Text);
    Reply doOpts(Text option);
    Reply doType(Text type);

    // ---- data channels
    Reply doPasv(Text);
    Reply doEpsv(Text);
    Reply doPort(Text place);
    Reply doLprt(Text place);
    Reply doEprt(Text place);
    Reply callBackAt(int port, Text reply);
    /// Announces a transfer, opens its channel and closes that again.
    Reply transfer(Text announcement, const std::function<Reply(FtpDataConnection&)>& carry);
    bool hasGivenUp();

    // ---- files and folders
    Reply doList(Text name);
    Reply doRetr(Text name);
    Reply doStor(Text name);
    Reply doMlst(Text name);
    Reply doPwd(Text);
    Reply doCwd(Text name);
    Reply doCdUp(Text);
    Reply doDele(Text name);
    Reply doMkdir(Text name);
    Reply doRnfr(Text name);
    Reply doRnto(Text name);
    Reply doSize(Text name);
    std::optional<std::string> existing(Text name) const;

    TcpSocket connectionSocket_;
    const FtpSite& site_;
    FtpFolder folder_;
    std::string received_;  // not yet a whole line
    std::optional<FtpDataConnection> dataConnection_;
    std::optional<std::string> currentUser_;
    std::optional<std::string> rnfrFilename_;  // as a client would name it, from the top
    bool isLoggedIn_ = false;
    bool writesGbk_ = false;
    bool hasQuit_ = false;
};
