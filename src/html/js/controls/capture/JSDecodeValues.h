// The code scanner for page scripts: "decode" is an input of a form, "Decode" needs none.
#pragma once

#include "html/js/engine/ScriptClass.h"
#include "html/view/capture/code/DecodeWindow.h"

struct JSDecodeValue {
    static const ScriptClass decodeClass_;
};

class JSDecodeWindowValue : public DecodeWindow {
  public:
    ScriptObject onCallback;
    static const ScriptClass decodeWindowClass_;

  private:
    void dealDecordValue() override { onCallback.call(); }
};
