// The fields of a page or of a part of it, by the names under which drafts keep them.
#pragma once

#include <map>
#include <string>
#include <utility>
#include <vector>

#include "html/view/form/Field.h"

class FormView;
class View;

struct FoundField {
    JRef<View*> view;
    Field* field;
    std::string name;  // in a draft; empty for one that has neither id nor name
};

/// The draft that a page has saved or loaded last, or fields of it.
struct DraftInUse {
    void save(const std::string& next) {
        key = next;
        isOther = false;
    }
    void load(const std::string& next) { isOther |= std::exchange(key, next) != next; }

    std::string key;
    bool isOther = false;  // than was saved last: another record's, whose file may have had the same name
};

/// How many fields have each name.
using FieldNames = std::map<std::string, int>;

/// Of a view and those below it. Fields of one name are numbered.
std::vector<FoundField> fieldsBelow(View* view, FieldNames* names = nullptr);

/// By its id, else by its name, and a box also by its value. No attribute has a line break.
std::string nameInDraft(View& field);
/// By which a draft knows a field's form: its reset also drops what still waits for fields in it. Empty for
/// none.
std::string formInDraft(FormView* form);
