// What containers need of their page.
#pragma once

#include "html/view/core/View.h"

/// Runs the text of a handler in the scripts of the view's page; a page without any gets a context for it.
void runHandlerOf(View& view, const JRef<String*>& handler);

/// The file that an address names for the view's page. Empty when there is none, or when
/// it lies where pages may not read.
std::string readableFileOf(View& view, const JRef<String*>& address);
