// "WeixinInfo": shares a text, a picture or a link into a chat or the timeline. The outcome comes to the
// callback for the kind of the last share. A picture that can't be had sends nothing and calls nothing.
#pragma once

#include <array>

#include "html/js/sharing/Sharer.h"

struct JsonNode;

class JSWeixinValue : public Sharer {
  public:
    enum Kind { Text, Image, ImageWithThumbnail, WebPage, KindCount };

    explicit JSWeixinValue(HtmlPage* page);

    void sendText(const std::string& text);
    void sendImage(const std::string& link);
    /// "realImgPath", a file or an address, and "thumImgPath".
    void sendMultipleImage(const JsonNode& parts);
    /// "url", "title", "description" and "imgPath".
    void sendWebPage(const JsonNode& parts);

    int type = 0;  // 0 a chat, else the timeline
    std::array<ScriptFunction, KindCount> callbacks;

    static const ScriptClass weixinClass_;

  private:
    /// Nil for what the page may not read.
    NSData bytesOf(const std::string& link) const;
    void share(Kind kind, SharingSdk::Request request);

    Kind kind_ = Text;
};
