// What is typed before a field has the caret, such as while its page comes in. A field gets the whole of it
// or nothing: who sees an empty one types again, but half an amount would be stored.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "platform/base/WeakRef.h"

class QKeyEvent;
class UIResponder;

class EarlyKeys : public Weakable {
  public:
    /// `pass` strikes a key anew, and lets it go.
    EarlyKeys(std::function<bool()> hasCaret, std::function<void(const QKeyEvent&)> pass);
    ~EarlyKeys();
    /// False: somebody hears the key. With the second at which the user struck it: a busy client hears of it
    /// later.
    bool take(const QKeyEvent& key, double struck);
    bool isWaiting() const { return !waiting_.empty(); }
    /// The user has said where he means to type.
    void clicked();
    /// He has sent what he typed, or answered something.
    void endWord() { heardLetter_ = Never; }
    static bool isReturn(const QKeyEvent& key);

  private:
    static constexpr double Never = -1e9;
    void enter(double struck);
    void hear(double struck);
    void lose(const QKeyEvent& key, double struck);
    void loseAll();
    void passSoon();

    const std::function<bool()> hasCaret_;
    const std::function<void(const QKeyEvent&)> pass_;
    struct Press {
        std::unique_ptr<QKeyEvent> key;
        double struck;
    };
    std::vector<Press> waiting_;
    int looks_ = 0;  // that are left to them
    bool hadCaret_ = false;
    double lost_ = Never, lostLetter_ = Never;  // the last key that nobody heard was struck
    double heardLetter_ = Never;                // the last one of a word that goes on
    WeakRef<const UIResponder> heardBy_;        // the page
};
