// A script's function that runs once the page is there that the script has opened. It travels with the link,
// over a server if need be, so that each page calls the function that was meant for it.
#pragma once

#include "html/js/engine/ScriptValue.h"
#include "os/global/AttributeLink.h"

class PageCallBack : public Object {
  public:
    explicit PageCallBack(const ScriptFunction& function) : function_(function) {}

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
    ScriptFunction function_;
};
