#include "event/CallbackFunEvent.h"
#include "event/ViewEvents.h"
#include "html/view/core/native/ScrollView.h"
#include "html/view/core/native/SysblockView.h"
#include "html/view/core/native/TimeManager.h"
#include "html/view/core/native/canvas.h"
#include "html/view/files/BrowseView.h"
#include "html/view/form/text/TextFieldDelegate.h"
#include "html/view/form/text/TextViewDelegate.h"
#include "html/view/lists/TableViewDelegate.h"
#include "html/view/text/TouchLabel.h"
#include "platform/device/NSFileManager.h"
#include "support/TestScreen.h"

namespace {

/// A page view that writes down what it is told.
class Owner : public Object, public Module {
  public:
    int handleEvent(EventObj& event) override {
        if (event.typeId == EventDraw) return 1;
        heard += std::to_string(event.typeId);
        if (event.typeId == EventPenDown || event.typeId == EventPenUp) {
            const auto& pen = static_cast<PenEvent&>(event);
            heard += "(" + std::to_string(pen.x) + "," + std::to_string(pen.y) + ")";
        } else if (event.typeId == EventScroll) {
            const auto& scroll = static_cast<ScrollEvent&>(event);
            heard += scroll.dragEnded ? "e" : "";
            heard += scroll.atRest ? "r" : "";
        } else if (event.typeId == EventTextChange) {
            heard += "=" + static_cast<TextChangeEvent&>(event).text->str();
        } else if (event.typeId == EventEditorFinish) {
            heard += "=" + static_cast<EditorFinishEvent&>(event).text.value_or("none");
        }
        heard += " ";
        return 1;
    }
    int handleUIEvent(EventObj& event) override { return handleEvent(event); }
    std::string take() { return std::exchange(heard, {}); }
    std::string heard;
};

class NativeViews : public TestScreen {
  protected:
    JRef<Owner*> owner = new Owner;
};

}  // namespace

TEST_F(NativeViews, ACanvasReportsTapsLongPressesAndCancelledTouches) {
    const auto view = add<canvas>({20, 100, 100, 100});
    view->setWnd(owner.get());
    tap({30, 120});
    EXPECT_EQ(owner->take(), "7(10,20) 6(10,20) ");
    down({30, 120});
    step(0.79);
    EXPECT_EQ(owner->take(), "7(10,20) ");
    step(0.02);
    up({30, 120});
    EXPECT_EQ(owner->take(), "51 ") << "no pen-up follows a long press";

    const auto scroller = add<UIScrollView>({0, 80, 320, 300});
    scroller->setContentSize({320, 900});
    scroller->addSubview(view);
    drag({30, 250}, {30, 200});
    EXPECT_EQ(owner->take(), "7(10,70) 58 ");
    step(2);
    owner = nullptr;  // the page is gone, its native view not yet
    tap({30, 200});
}

TEST_F(NativeViews, BlocksReportScrollingAndTheirEndsOnlyWhenAsked) {
    const auto block = add<SysblockView>({0, 80, 320, 400});
    block->setContentSize({320, 2000});
    block->setWnd(owner.get());
    tap({10, 100});
    EXPECT_EQ(owner->take(), "6(10,20) ");
    for (const bool responds : {false, true}) {
        block->setResponseScroll(responds);
        block->setContentOffset({0, 500});
        EXPECT_EQ(owner->take(), "10 ");
        drag({10, 300}, {10, 280}, 3);
        const std::string slow = owner->take();
        EXPECT_EQ(slow.find("10er ") != std::string::npos, responds) << slow;
        drag({10, 300}, {10, 200});
        step(5);
        const std::string fast = owner->take();
        EXPECT_EQ(fast.find("10e ") != std::string::npos, responds) << fast;
        EXPECT_EQ(fast.size() > 5 && fast.compare(fast.size() - 5, 5, "10er ") == 0, responds) << fast;
        block->setContentOffset({0, 0});
        owner->take();
    }
}

TEST_F(NativeViews, TypedTextIsFilteredCutAndReported) {
    struct Case {
        int type, maxLength;
        const char *language, *typed, *heard, *text;
    };
    const Case cases[] = {
        {InputLimitNone, 10000, "en", "aé", "56 52=a 52=aé ", "aé"},
        {InputLimitDigit, 10000, "en", "1x.-2", "56 52=1 52=1. 52=1.2 ", "1.2"},
        {InputLimitNum, 10000, "en", "-5a", "56 52=- 52=-5 ", "-5"},
        {InputLimitNone, 2, "en", "李小明", "56 52=李 52=李小 ", "李小"},
        {InputLimitNone, -1, "en", "abc", "56 52=a 52=ab 52=abc ", "abc"},
    };
    for (const Case& test : cases) {
        const auto field = add<UITextField>({10, 100, 200, 30});
        const auto delegate = std::make_shared<TextFieldDelegate>();
        delegate->setModuleview(owner.get());
        delegate->setTextType(test.type);
        delegate->setMaxLength(test.maxLength);
        field->setDelegate(delegate.get());
        field->becomeFirstResponder();
        for (const char* at = test.typed; *at;) {  // one character in each turn of the loop
            const int length = (*at & 0x80) == 0 ? 1 : (*at & 0xE0) == 0xC0 ? 2 : 3;
            Display::main().typeText(std::string(at, static_cast<size_t>(length)));
            step(0);
            at += length;
        }
        EXPECT_EQ(owner->take(), test.heard) << test.typed;
        Display::main().pressKey("Return");
        EXPECT_EQ(owner->take(), std::string("11=") + test.text + " 71 ")
            << "the edit ends before the key is reported";
        field->removeFromSuperview();
    }
}

TEST_F(NativeViews, AnAreasEditorMovesIntoAScrollViewWhileItEdits) {
    const auto area = add<canvas>({10, 100, 300, 200});
    const auto editor = std::make_shared<UITextView>(CGRect(5, 6, 200, 80));
    const auto delegate = std::make_shared<TextViewDelegate>();
    delegate->setModuleview(owner.get());
    editor->setDelegate(delegate.get());
    area->addSubview(editor);
    UITextInputMode::setKeyboardHeight(216);
    tap({50, 130});
    UITextInputMode::setKeyboardHeight(0);
    ASSERT_TRUE(editor->isEditing());
    EXPECT_NE(editor->superview(), area.get());
    EXPECT_EQ(editor->convertPointToView({}, area.get()), (CGPoint{5, 6}));
    Display::main().typeText("李");
    window->endEditing(true);
    EXPECT_EQ(owner->take(), "56 52=李 11=李 ");
    EXPECT_EQ(editor->superview(), area.get());
    EXPECT_EQ(editor->frame(), CGRect(5, 6, 200, 80));
    EXPECT_EQ(area->subviewCount(), 1);
}

TEST_F(NativeViews, ATappedRowIsReportedWithItsTitle) {
    const auto source = std::make_shared<TableViewDelegate>();
    source->module = owner.get();
    source->itemArray = {"Reports (old) (12)", "a (1).pdf"};
    source->itemCount = 2;
    source->itemHeight = 40;
    const auto table = add<UITableView>({0, 100, 320, 200});
    table->setDataSource(source.get());
    table->setDelegate(source.get());
    tap({50, 110});
    tap({50, 150});
    EXPECT_EQ(owner->take(), "52=Reports (old) (12) 52=a (1).pdf ");
}

TEST_F(NativeViews, TimersCallTheirFunctionUntilStopped) {
    static int calls;
    calls = 0;
    const auto count = [](void* data) { calls += *static_cast<int*>(data); };
    int one = 1;
    TimeManager::getInstance()->SetTimer(0.5, new CallbackFunEvent(count, &one), false);
    auto timer = TimeManager::getInstance()->SetTimer(0.2, new CallbackFunEvent(count, &one), true);
    EXPECT_TRUE(TimeManager::getInstance()->isTimerValid(timer));
    step(1.1);
    EXPECT_EQ(calls, 6);
    TimeManager::getInstance()->stopTimer(timer);
    EXPECT_FALSE(TimeManager::getInstance()->isTimerValid(timer));
    step(1);
    EXPECT_EQ(calls, 6);
}

TEST_F(NativeViews, ALinkIsOrangeWhilePressedAndGreyWhenReadOnly) {
    struct Opened : Weakable, TouchLabelDelegate {
        void labelDownWithHref(const std::string& href) override { links += href + " "; }
        std::string links;
    } opened;
    const auto label = add<TouchLabel>({10, 100, 100, 20});
    label->setHrefWithString("a.xhtml");
    label->setDelegate(&opened);
    label->setTextColor(UIColor::blueColor());
    down({20, 110});
    EXPECT_EQ(label->textColor(), UIColor(1, 0.533, 0));
    up({20, 110});
    EXPECT_EQ(label->textColor(), UIColor::blueColor());
    label->setIsReadOnly(true);
    tap({20, 110});
    EXPECT_EQ(opened.links, "a.xhtml ");
    EXPECT_EQ(label->textColor(), UIColor::lightGrayColor());
    label->setIsReadOnly(false);
    EXPECT_EQ(label->textColor(), UIColor::blueColor());
}

namespace {

class Preview : public Weakable, public BrowseViewOwner {
  public:
    void canclepop() override { heard += "touch "; }
    bool isToolBarShown() const override { return toolBar; }
    void drawOperatBtn() override { heard += barShown ? "bar " : "no-bar "; }
    void drawCaption() override { heard += captionShown ? "caption " : "no-caption "; }
    bool canGetPrevPage() const override { return page > 1; }
    bool canGetNextPage() const override { return page < 3; }
    int doGetPrevPage() override { return --page; }
    int doGetNextPage() override { return ++page; }
    std::string take() { return std::exchange(heard, {}); }
    std::string heard;
    bool toolBar = false;
    int page = 1;
};

class Previews : public NativeViews {
  protected:
    Previews() {
        view = std::make_shared<BrowseView>(CGRect(0, 80, 320, 400),
                                            UIImage::imageWithColor(UIColor::whiteColor(), {640, 400}));
        window->addSubview(view);
        view->setCtrl(&owner);
        view->setImgFilePreviewMode(true);
    }
    Preview owner;
    std::shared_ptr<BrowseView> view;
};

}  // namespace

TEST_F(Previews, SwipesTurnPagesUnlessThePictureItselfCanMove) {
    EXPECT_EQ(view->getImageViewFrame(), CGRect(0, 100, 320, 200)) << "fitted, in the middle";
    drag({250, 200}, {160, 200});
    EXPECT_EQ(owner.page, 1) << "less than a third";
    drag({250, 200}, {100, 200});
    EXPECT_EQ(owner.page, 2);
    EXPECT_EQ(view->getPageDirection(), 1);
    drag({100, 200}, {250, 200});
    drag({100, 200}, {250, 200});
    EXPECT_EQ(owner.page, 1);
    EXPECT_EQ(view->getPageDirection(), 0) << "nothing before the first one";

    view->changeScale(2);
    EXPECT_EQ(view->getImageViewFrame(), CGRect(-160, 0, 640, 400));
    drag({250, 200}, {50, 200}, 2);
    step(2);
    EXPECT_EQ(owner.page, 1) << "the finger moved the picture";
    EXPECT_EQ(view->getImageViewFrame().origin.x, -320);
    drag({250, 200}, {50, 200}, 2);
    step(2);
    EXPECT_EQ(owner.page, 2) << "from its edge on it turns";
    EXPECT_EQ(owner.take().find("bar"), std::string::npos);
}

TEST_F(Previews, ATapTurnsBarAndCaption) {
    tap({100, 200});
    EXPECT_EQ(owner.take(), "touch bar caption ");
    step(4.9);
    EXPECT_EQ(owner.take(), "");
    step(0.2);
    EXPECT_EQ(owner.take(), "no-caption ");
    tap({100, 200});
    step(1);
    tap({100, 200});
    step(10);
    EXPECT_EQ(owner.take(), "touch no-bar caption touch bar no-caption ");
    owner.toolBar = true;
    tap({100, 200});
    EXPECT_EQ(owner.take(), "touch ");
}

TEST_F(Previews, ThePenWritesOnThePictureAtAnyZoom) {
    view->setSignMode(true);
    view->setPenColor(UIColor::blueColor());
    view->changeScale(2);  // the middle of the picture stays in the middle of the view
    drag({160, 280}, {260, 280});
    EXPECT_EQ(colorAt(200, 280), 0xFF0000FFu);
    const std::string file = NSFileManager::temporaryFolder() + "/kest-signature.png";
    ASSERT_TRUE(view->saveToFile(file));
    const auto saved = UIImage::imageWithContentsOfFile(file);
    NSFileManager::removeItem(file);
    EXPECT_EQ(saved->size(), (CGSize{640, 400}));
    EXPECT_EQ(saved->pixelAt(400, 200), 0xFF0000FFu) << "in the picture's own pixels";
    EXPECT_EQ(saved->pixelAt(440, 200), 0xFFFFFFFFu);
    view->clear(UIColor::clearColor());
    EXPECT_EQ(colorAt(200, 280), 0xFFFFFFFFu);
    EXPECT_EQ(owner.page, 1);
}
