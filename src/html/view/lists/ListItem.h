// One item of a list. Until it is shown it is no more than its JSON text: an object whose keys are ids of the
// list's template, each with an object of attributes, such as {"title": {"text": "Tea"}}.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "html/view/form/Field.h"
#include "os/base/JRef.h"
#include "os/base/Object.h"
#include "os/json/JsonNode.h"

class ListRow;

class ListItem : public Object {
  public:
    /// The key that stands for the template's outermost element.
    static constexpr const char* RootKey = "listitem";

    /// None unless the text is an object with at least one key.
    static JRef<ListItem*> parserStrToJson(const std::string& text);
    /// None unless the text is an array of nothing but such objects.
    static std::vector<JRef<ListItem*>> parseArray(const std::string& text);

    ~ListItem() override;

    JsonNode record() const;
    const std::string& text() const { return text_; }
    /// The "listid" of the outermost element; empty without one.
    const std::string& id() const;
    /// Whether the item asks to be the selected one.
    bool isChecked() const;
    /// Its JSON text with another value. None when the item has no such value yet.
    std::optional<std::string> textWith(const std::string& key, const std::string& attribute,
                                        const std::string& value) const;

    /// Its likeness, for who has to find the item again later: a row doesn't live on with it.
    const JRef<ListItem*>& remembered();
    /// It is another one with other values, and still the same record.
    void takePlaceOf(const ListItem& former);

    /// Takes the row's views out of the page. They are built again when they are needed.
    void dropRow();

    /// What the user has entered into a field of the row: they are told apart by their order.
    using Entries = std::map<int, KeptValue>;

    /// The item whose place it takes.
    struct Replaced {
        JRef<ListItem*> item;
        Entries known;  // what of the user's entries in it has been taken over
    };

    /// Of the replaced item, for the row.
    const Entries& entered() const;
    void setEntered(Entries entries);

    JRef<ListItem*> likeness;            // once somebody has remembered it
    JRef<ListRow*> row;                  // none while it isn't built
    std::unique_ptr<Replaced> replaced;  // until it is shown
    int ticksBefore = 0;                 // RadioButtonView::ticksOf the page when it got its values
    int height = -1;                     // of the row when it was last shown; -1: never
    bool isKept = false;  // the row may hold what the user or a script has changed, and so isn't dropped

  private:
    explicit ListItem(std::string text);
    std::string valueOf(const std::string& key, const std::string& attribute) const;

    // A list may have many thousands, of which few are ever shown.
    std::string text_;
    mutable std::unique_ptr<const std::string> id_;  // once somebody has asked: searches go through all items
    std::unique_ptr<const Entries> entered_;         // none while there are none
};
