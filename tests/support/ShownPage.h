// A page on the device's screen, without a window on the desktop: markup in, places of views, touches and
// pictures out.
#pragma once

#include <gtest/gtest.h>

#include <memory>
#include <string>

#include "driver/ScreenContent.h"
#include "html/HtmlPage.h"
#include "html/view/core/View.h"
#include "platform/graphics/UIFont.h"
#include "platform/views/UIWindow.h"

class ShownPage {
  public:
    /// The markup of a whole page ("<html>...").
    explicit ShownPage(const std::string& markup);
    ~ShownPage();

    HtmlPage& page() { return *page_; }
    /// The view with that id; the test fails when there is none.
    JRef<View*> view(const std::string& id);
    /// "id x y width height", in the coordinates of the view's parent, for ids separated by blanks.
    std::string frames(const std::string& ids);

    /// Lays out and paints what has changed.
    void draw();
    /// A finger goes down and up at a point of the screen.
    void tap(int x, int y);
    /// The script of the link that was opened since the last call; empty when none was.
    std::string openedScript();
    /// The colour of a point of the screen, 0xAARRGGBB.
    uint32_t colorAt(int x, int y);

  private:
    JRef<HtmlPage*> page_;
    std::shared_ptr<UIWindow> window_;
};

/// Tests that tell where texts end: each character is 10 wide, each line 20 high.
class PageTest : public testing::Test {
  protected:
    static void SetUpTestSuite() { UIFont::useTestFont(true); }
    static void TearDownTestSuite() { UIFont::useTestFont(false); }
};
