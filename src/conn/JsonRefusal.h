// How general programs say no in JSON while the status is 200.
#pragma once

#include "os/base/String.h"

class JsonObject;

/// The "code" that such a reply names, as 401 when the session has ended; 1 where it names none, and 0 when
/// it refuses nothing. What a program sends back because it has stored it may have a code of its own.
int refusalIn(const JsonObject& reply);
/// What such a reply says of it; empty where it says nothing.
JRef<String*> reasonIn(const JsonObject& reply);
