// The fields of a page or of a part of it, by the names under which drafts keep them.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "html/view/form/Field.h"

class View;

struct FoundField {
    JRef<View*> view;
    Field* field;
    std::string name;  // in a draft; empty for one that has neither id nor name
};

/// How many fields have each name.
using FieldNames = std::map<std::string, int>;

/// Of a view and those below it. Fields of one name are numbered.
std::vector<FoundField> fieldsBelow(View* view, FieldNames* names = nullptr);

/// By its id, else by its name, and a box also by its value. No attribute has a line break.
std::string nameInDraft(View& field);
/// What takes any text is of one kind, and so is what has a tick of its own: a new version of a page may have
/// a larger field there, or a scanner, and a switch or a row with a second line where a box was. Never empty.
std::string kindInDraft(const JRef<String*>& ctrlName);
/// Whether a kept tick can go there: to a box, or, as scripts write the like there, to a hidden field.
bool takesTick(View& field);
