// Prepares a web page for a browser in adapter mode: what it would fetch comes from the app's files or
// through the server's web proxy, and it gets the scripts with which it talks to the app's page.
#pragma once

#include <string>

#include "os/base/String.h"

class HtmlPage;

class AdaptedContent {
  public:
    /// The base address is the view's: a "base" tag in the text changes it, and counts alone. Without one the
    /// page's own address counts as long as it lies there.
    AdaptedContent(HtmlPage& page, std::string& baseUrl, std::string address);

    /// Pictures, styles, scripts and backgrounds; handlers that only name a page become calls that load it.
    std::string withAddressesRewritten(std::string text);
    /// With the page's local cache and the bridge's scripts at the start of its head. Links go by the
    /// address, or by a "base" tag in the text; forms that name no address go to the page's own.
    std::string withBridge(std::string text, const std::string& ownAddress) const;

    /// Where the server's web proxy delivers an address for an app.
    static std::string proxiedAddress(const std::string& target, const JRef<String*>& appId);
    /// The file address of a path or of a "res:" or "sys:" address.
    static std::string fileAddress(const std::string& link, const JRef<String*>& appId);
    /// A string of a script, with its quotes; it can stand inside a "script" element.
    static std::string scriptString(const std::string& text, char quote);

  private:
    void takeBaseFrom(const std::string& text);
    std::string resourceAddress(const std::string& address) const;
    std::string proxied(const std::string& target) const;
    std::string scriptBlock(const std::string& ownAddress) const;

    HtmlPage& page_;
    std::string& baseUrl_;
    std::string address_;
    const std::string server_;
};
