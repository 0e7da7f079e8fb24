// Which script class stands for a page view: by its tag, and for "input" and "object" elements by their type.
// A new control class is one more row in the table of its folder (ScriptTable.h).
#pragma once

class ScriptClass;
class View;

/// Null for views that scripts can't reach. A tag without a class of its own has a plain "Element".
const ScriptClass* controlClass(View& view);
