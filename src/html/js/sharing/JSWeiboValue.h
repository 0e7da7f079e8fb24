// "WeiboInfo": binds the user's account of one of two microblogs, and posts a text with a picture and a
// position. Each outcome comes as a call of "bindcallback" or "sendcallback".
#pragma once

#include "html/js/sharing/Sharer.h"

class JSWeiboValue : public Sharer {
  public:
    explicit JSWeiboValue(HtmlPage* page);

    bool isbind() const;
    /// Does nothing for an account that is bound.
    void bind();
    void clearbind();
    void send();

    std::string type = "sina";  // or "tencent"
    std::string content;
    std::string file;
    std::string longitude = "0.0", latitude = "0.0";
    ScriptFunction bindcallback, sendcallback;

    static const ScriptClass weiboClass_;

  private:
    bool isTencent() const;
    static void sent(Sharer& receiver, const SharingSdk::Response& response);

    std::string sinaWeiboToken_;  // empty while not bound; the other service keeps its own
};
