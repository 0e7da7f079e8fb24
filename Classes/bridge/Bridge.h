// The go-between of a native screen and the engine.
#pragma once

#include "platform/base/WeakRef.h"

class Bridge : public Weakable {};
