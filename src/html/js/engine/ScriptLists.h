// Loops of scripts ask for a whole list in each step: "select.options[i]". As long as the script has only
// read since, it gets the list that it has got before, and the objects in it stay the same. Each answer is
// the script's own all the same: what it writes into one, no other one shows.
#pragma once

#include <jsapi.h>

#include "html/js/engine/ScriptClass.h"

class ScriptLists {
  public:
    struct Question {
        const void* row = nullptr;  // the property or the method
        JRef<Object*> native;       // held, or another object could take its place
        const JScript* page = nullptr;
        std::string arguments;
        bool operator==(const Question& other) const;
    };

    /// Whether the signature's answer can be a list of objects or texts.
    static bool areGivenBy(const ScriptSignature& signature);
    /// The answer that the script has got before; false when there is none, or it may have changed.
    static bool findKnown(JSContext* context, const Question& question, JS::MutableHandleValue result);
    /// Makes what a row has answered. False: the script ends.
    static bool toScript(JSContext* context, const Question& question, const ScriptValue& answer,
                         JS::MutableHandleValue result);

    /// Whether a call of the method, or writing the property, may change what a list holds.
    static bool mayChangeBy(std::string_view method);
    static bool mayChangeBy(std::string_view className, std::string_view property);
    static void noteChange() { changes_++; }
    /// Something that may change lists runs, and scripts with it.
    class Change {
      public:
        explicit Change(bool isOne) : isOne_(isOne) { changes_ += isOne_; }
        ~Change() { changes_ += isOne_; }

      private:
        const bool isOne_;
    };
    /// No script runs any more.
    static void clear();

  private:
    static uint64_t changes_;
};
