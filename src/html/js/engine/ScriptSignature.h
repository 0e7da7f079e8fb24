// How a script writes a call, as one line that people and the client read:
//
//     "insert(table, columns[], values[]) -> boolean // db.insert("item", ["name"], ["Tea"])"
//
// "name?" may be left out, "names[]" is an array, "done(path)" a function and what it gets, "{url, data}" an
// object with these members, "items..." any number of them. "(options) or (address, method)" are two ways to
// call it. The result follows "->"; without one the call gives nothing. What names don't tell stands behind
// "//". The reference for page authors is written from these lines, and a call with a wrong number of
// arguments is told in the log. A property is written in the same way, without arguments: "title -> text".
// "getYear|getFullYear()" is one with two names.
#pragma once

#include <string_view>
#include <vector>

class ScriptSignature {
  public:
    ScriptSignature(const char* line);

    std::string_view name;  // or several, with "|" between them
    std::string_view call;  // the last name with the arguments
    std::string_view result;
    std::string_view note;

    bool takes(int count) const;
    /// The arguments from this one on may be left out.
    int needed() const;
    /// What `length` of the function says.
    int length() const;

    struct Option {
        std::string_view name;
        bool isNeeded;
    };
    /// The members of the object that it takes first, "({url, data?})"; none when it takes another value.
    std::vector<Option> options() const;

  private:
    static constexpr int Any = 31;
    unsigned counts_ = 0;  // a bit for each number of arguments; the last one is for all from there on
};
