// What is to be done once a page is there, such as the function of the script that has opened it. It travels
// with the link, over a server if need be, so that each page calls the function that was meant for it.
#pragma once

#include <functional>

#include "os/global/AttributeLink.h"

class PageCallBack : public Object {
  public:
    explicit PageCallBack(std::function<void()> function) : function_(std::move(function)) {}

    /// A link that carries one.
    class Link : public AttributeLink {
      public:
        Link(const JRef<String*>& address, const JRef<String*>& app, const JRef<PageCallBack*>& opened)
            : AttributeLink(address, LinkTargetBlank, app), opened_(opened) {}

      private:
        friend class PageCallBack;
        JRef<PageCallBack*> opened_;
    };
    /// What a link carries, or none.
    static JRef<Object*> of(const AttributeLink& link);
    /// Calls the function; nothing for none.
    static void run(const JRef<Object*>& opened);

  private:
    std::function<void()> function_;
};
