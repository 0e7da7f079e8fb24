// The page of a browser: it asks its owner before every navigation and every local file, and shows the alerts
// of scripts as the client's own.
#pragma once

#include <QElapsedTimer>
#include <QHash>
#include <QList>
#include <QSet>
#include <QWebEnginePage>
#include <map>
#include <memory>
#include <string>

class BrowserOwner;
class QWebEngineDownloadRequest;
class QWebEngineLoadingInfo;
class QWebEngineNewWindowRequest;
class QWebEngineUrlRequestInfo;

class BrowserPage : public QWebEnginePage {
  public:
    BrowserPage(BrowserOwner& owner, QWebEngineProfile& profile, QObject* parent);
    ~BrowserPage() override;
    /// The widget outlives its web view for a moment.
    void leaveOwner() {
        owner_ = nullptr;
        making_.reset();
    }
    /// The user has touched the page or pressed a key: he may wait for what comes of it.
    void noteInput();
    bool hasInput() const { return hasInput_; }
    bool nextIsAwaited = true;  // by the user: what the client itself loads next
    /// See UIWebView::shareCookies.
    void shareCookies(const std::string& host, bool shared);
    void bringSessions();
    /// Hands a file that the engine doesn't show to the page that has asked for it. The engine's own record
    /// of that page can't be read once the page is gone.
    static void metFile(QWebEngineDownloadRequest* file);

  private:
    class Watcher;
    bool acceptNavigationRequest(const QUrl& url, NavigationType type, bool isMainFrame) override;
    void javaScriptAlert(const QUrl& origin, const QString& message) override { ask(origin, message, false); }
    bool javaScriptConfirm(const QUrl& origin, const QString& message) override {
        return ask(origin, message, true);
    }
    QStringList chooseFiles(FileSelectionMode mode, const QStringList& before,
                            const QStringList& types) override;

    bool javaScriptPrompt(const QUrl& origin, const QString& message, const QString& proposal,
                          QString* answer) override;
    void javaScriptConsoleMessage(JavaScriptConsoleMessageLevel level, const QString& message, int line,
                                  const QString& source) override;

    void leadTo(const QWebEngineNewWindowRequest& window);
    void keepMade(QWebEngineDownloadRequest& file);
    void watch(QWebEngineUrlRequestInfo& request);
    void noteAsked(const QWebEngineUrlRequestInfo& request);
    void noteLoad(const QWebEngineUrlRequestInfo& request);
    bool hasSessionAt(const QUrl& url) const;
    void bringSession(const QWebEngineUrlRequestInfo& request);
    bool wouldSendFormAgain(const QWebEngineUrlRequestInfo& request);
    void keepPage(bool keeps);
    void loadFailed(const QWebEngineLoadingInfo& load);
    bool passAnswer(const QUrl& url);
    void noteVisit(const QUrl& url, NavigationType type, bool isMainFrame);
    QUrl askingPage(const QWebEngineUrlRequestInfo& request) const;
    QUrl senderOf(const QWebEngineUrlRequestInfo& request);
    bool mayRead(const QUrl& url) const;
    /// By the page's own wish, which doesn't count as the user's.
    void loadNext(const QUrl& url);
    bool ask(const QUrl& origin, const QString& message, bool canRefuse, std::string* text = nullptr);

    BrowserOwner* owner_;
    /// The latest requests whose answer may be a file, and whether by a form: frames may load something else
    /// before it comes.
    QList<std::pair<QUrl, bool>> asked_;
    QUrl posted_;                                   // by the client itself, which hands over a session
    bool isAwaited_ = false;                        // by the user: the page on its way
    bool hasInput_ = false;                         // of the user, here or in a page before
    QElapsedTimer link_;                            // since a click on a link that may lead on
    QElapsedTimer quiet_;                           // since the last box was answered
    bool isLed_ = false;                            // by the page itself: the load that begins
    int questions_ = 0, files_ = 0, failures_ = 0;  // that came since the user has touched the page
    qint64 made_ = 0;                               // bytes of files, since then
    std::unique_ptr<QObject> making_ = std::make_unique<QObject>();  // while files may come
    QElapsedTimer lastMade_;                                         // since the last of them was begun
    std::map<std::string, bool> sessions_;                           // what shareCookies said
    bool isLedByForeign_ = false;                                    // to a host of those, as the last
    bool isOnWayBack_ = false;                                       // or on the way forward again
    NavigationType messageType_ = NavigationTypeOther;  // of the message that is becoming a request
    /// Messages, and all redirects, that are becoming requests; and whether of the page itself, not of a
    /// frame.
    QList<std::pair<QUrl, bool>> sent_, redirected_;
    /// Sites that the page itself (true) or its frames have gone to, by the type of the navigation; until
    /// another page greets.
    QHash<std::pair<bool, int>, QSet<QUrl>> visited_;
    /// What every new page says before its own scripts run, which can't read it: an address would prove
    /// nothing, as a page can give itself another.
    const QString greeting_;
};
