// Changes to views only mark them. While a script runs they pile up here; when it returns, or when somebody
// needs a size, a place or a native view, each page is laid out once and what has changed is shown. So a loop
// of a thousand changes costs one layout. Outside scripts a change is shown at once. Where a script has a
// part laid out that it is still writing anew, the reader keeps his place in it.
#pragma once

class HtmlPage;
class View;

namespace PendingLayout {

/// The view has to be shown anew; with layoutChanged its size may differ. Views call onStyleChanged for this.
void add(View& view, bool layoutChanged);
void remove(View& view);
/// The page's script has closed the batch in which it kept its changes back.
void resume(HtmlPage& page);

bool isWaiting();
/// Lays out and shows what waits. For code that a script calls, before it reads a rectangle or a native view
/// that a change may have touched.
void flush();

/// Changes wait as long as one of these lives.
class Hold {
  public:
    Hold();
    ~Hold();
    Hold(const Hold&) = delete;
    Hold& operator=(const Hold&) = delete;
};

}  // namespace PendingLayout
