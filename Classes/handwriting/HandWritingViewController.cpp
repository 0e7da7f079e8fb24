#include "Classes/handwriting/HandWritingViewController.h"

#include "Classes/common/Look.h"
#include "Classes/handwriting/RuledSheet.h"
#include "html/PageAlerts.h"
#include "html/view/pens/PaletteView.h"
#include "html/view/pens/PictureButton.h"
#include "html/view/pens/penSizeView.h"
#include "os/global/ResMng.h"
#include "platform/controls/UIImageView.h"
#include "platform/controls/UISegmentedControl.h"
#include "platform/dialogs/UIActionSheet.h"
#include "view/cache/HandWritingDataManager.h"

namespace {

constexpr int ToolCount = 3;
constexpr CGSize ModeSwitchSize{148, 32};

/// All that is added lies over the whole of it, except for pop-ups.
class Layers : public UIView {
  public:
    void layoutSubviews() override {
        for (const auto& layer : subviews())
            if (!dynamic_cast<PenPopup*>(layer.get())) layer->setFrame(bounds());
    }
};

/// Its tools share the width.
class ToolBar : public UIView {
  public:
    CGSize sizeThatFits(CGSize available) const override { return {available.width, Palette::TouchHeight}; }
    void layoutSubviews() override {
        const CGSize tool{bounds().size.width / ToolCount, bounds().size.height};
        for (int i = 0; i < subviewCount(); ++i) subviewAt(i)->setFrame({{i * tool.width, 0}, tool});
    }
    void drawRect(const CGRect&, CGContext& context) override {
        if (picture_) picture_->drawInRect(context, bounds());
    }

  private:
    const std::shared_ptr<UIImage> picture_ = UIImage::imageNamed("toolsbar.png");
};

}  // namespace

void HandWritingViewController::setSourceCtrl(HandWritingView& field) {
    sourceCtrl_ = &field;
    folder_ = field.getShortFolderName();
    pen_ = field.pen;
}

void HandWritingViewController::viewDidLoad() {
    setLeftBarItem(NSLocalizedString("common.titleback"), Icon::Back);
    setRightBarItem(NSLocalizedString("common.ok"));
    addModeSwitch();

    body_ = makeBody<Layers>();
    body_->setBackgroundColor(UIColor::whiteColor());
    body_->addSubview(contentView_ = std::make_shared<RuledSheet>());
    body_->addSubview(paleView_ = std::make_shared<PaletteView>());
    paleView_->closeAllPopView = [this] {
        const bool wasOpen = popup_ != nullptr;
        closeAllPopView();
        return wasOpen;
    };
    paleView_->finishWriting = [this](const std::shared_ptr<UIImage>& character) {
        if (contentView_->add(character)) isNeedSave_ = hasWritten_ = true;
    };
    addToolBar();
    applyPen();

    if (!sourceCtrl_) return;
    HandWritingDataManager::getInstance().clearCacheForDays(HandWritingView::foldersInUse());
    // A drawing that is only looked at stays as it is: on a turned device it is shown smaller.
    isNeedSave_ = pen_.isTuYaMode && sourceCtrl_->filePath().empty();
    if (pen_.isTuYaMode) return paleView_->setImageFullPath(sourceCtrl_->filePath());
    contentView_->setCharacters(sourceCtrl_->smallImages());
}

void HandWritingViewController::addToolBar() {
    const auto bar = column().make<ToolBar>();
    bar->addSubview(makePictureButton("toolsbar_thickness.png", "toolsbar_thickness_current.png", this,
                                      [this] { showPenSize(); }));
    bar->addSubview(makePictureButton("toolsbar_color.png", "", this, [this] { showPenColor(); }));
    bar->addSubview(makePictureButton("toolsbar_del.png", "toolsbar_del_current.png", this,
                                      [this] { deleteCharacter(); }));
}

// ---- Writing or drawing

void HandWritingViewController::addModeSwitch() {
    segment_ = std::make_shared<UISegmentedControl>(
        std::vector{NSLocalizedString("common.write"), NSLocalizedString("common.Graffit")});
    segment_->setTintColor(Look::color(Palette::Accent));
    segment_->setSelectedSegmentIndex(pen_.isTuYaMode);
    segment_->addTarget(
        this, [this](UIControl&) { askToSwitchMode(); }, UIControlEventValueChanged);
    UINavigationBar& bar = *getNavigationBar();
    bar.setFrame({0, 0, view()->bounds().size.width, UINavigationBar::Height});
    segment_->setFrame({{}, ModeSwitchSize});
    segment_->setCenter(bar.bounds().center());
    segment_->setAutoresizingMask(UIViewAutoresizingFlexibleLeftMargin |
                                  UIViewAutoresizingFlexibleRightMargin);
    bar.addSubview(segment_);
}

void HandWritingViewController::askToSwitchMode() {
    closeAllPopView();
    const auto answered = [screen = WeakRef<HandWritingViewController>(this)](int button) {
        if (!screen) return;
        if (button == 0) screen->switchMode();
        screen->segment_->setSelectedSegmentIndex(screen->pen_.isTuYaMode);
    };
    std::make_shared<UIActionSheet>(
        NSLocalizedString(pen_.isTuYaMode ? "common.switchtohandwriting" : "common.switchtograffiti"),
        answered, NSLocalizedString("common.cancel"), NSLocalizedString("common.switchandclear"),
        std::vector<std::string>())
        ->showInView(view());
}

void HandWritingViewController::switchMode() {
    pen_.isTuYaMode = !pen_.isTuYaMode;
    // An emptied sheet is a change too, or what was saved would be back at the next opening.
    isNeedSave_ = pen_.isTuYaMode || (sourceCtrl_ && !sourceCtrl_->filePath().empty());
    hasWritten_ = false;
    contentView_->setCharacters({});
    paleView_->clearPalette();
    applyPen();
}

// ---- The pen

void HandWritingViewController::applyPen() {
    contentView_->setHidden(pen_.isTuYaMode);
    paleView_->setShouldClearWhenFinishDrawing(!pen_.isTuYaMode);
    paleView_->setLineWidth(pen_.size());
    paleView_->setLineColor(pen_.color());
    if (!sourceCtrl_) return;
    const bool savedMode = sourceCtrl_->pen.isTuYaMode;
    sourceCtrl_->pen = pen_;
    sourceCtrl_->pen.isTuYaMode = savedMode;
}

void HandWritingViewController::showPenSize() {
    if (std::dynamic_pointer_cast<penSizeView>(popup_)) return closeAllPopView();
    const CGFloat height = Utils::getPixelByDp(penSizeView::HeightDp);
    const CGRect frame(0, body_->bounds().bottom() - height, Utils::getPixelByDp(PenPopup::WidthDp), height);
    const CGFloat tool = body_->bounds().size.width / ToolCount / 2;
    showPopup(std::make_shared<penSizeView>(frame, tool, pen_.size(), pen_.isTuYaMode, [this](int width) {
        pen_.size() = width;
        applyPen();
    }));
}

void HandWritingViewController::showPenColor() {
    if (std::dynamic_pointer_cast<penColorView>(popup_)) return closeAllPopView();
    const CGFloat width = Utils::getPixelByDp(PenPopup::WidthDp),
                  height = Utils::getPixelByDp(penColorView::HeightDp);
    const CGRect frame(body_->bounds().center().x - width / 2, body_->bounds().bottom() - height, width,
                       height);
    showPopup(std::make_shared<penColorView>(frame, pen_.colorIndex, [this](const UIColor&, int index) {
        pen_.colorIndex = index;
        applyPen();
        closeAllPopView();
    }));
}

void HandWritingViewController::showPopup(const std::shared_ptr<UIView>& popup) {
    closeAllPopView();
    body_->addSubview(popup_ = popup);
}

void HandWritingViewController::closeAllPopView() {
    if (const auto popup = std::exchange(popup_, nullptr)) popup->removeFromSuperview();
}

// ---- Deleting and saving

void HandWritingViewController::deleteCharacter() {
    closeAllPopView();
    if (pen_.isTuYaMode) {
        isNeedSave_ = true;
        return paleView_->clearPalette();
    }
    paleView_->stopThred();  // the character that was written last is the one that is meant
    if (contentView_->removeLast()) isNeedSave_ = true;
}

void HandWritingViewController::leftBarButtonItemDown() {
    if (!hasWritten_ && !paleView_->hasInk()) return close();
    Utils::askOverPage(ResMng::getResVal("pens.writinglost"),
                       [self = WeakRef<HandWritingViewController>(this)] {
                           if (self) self->close();
                       });
}

void HandWritingViewController::doSave() {
    const JRef<HandWritingView*> field = sourceCtrl_.get();
    if (!field) return close();
    paleView_->stopThred();
    // An empty sheet was the last record's, if another one has come.
    if (field->getShortFolderName() != folder_ && contentView_->characters().empty()) isNeedSave_ = false;
    if (isNeedSave_ || (pen_.isTuYaMode && paleView_->hasInk())) {
        const bool savedMode = std::exchange(field->pen.isTuYaMode, pen_.isTuYaMode);
        const auto picture = pen_.isTuYaMode ? paleView_->getCurrentPaletteImage() : contentView_->picture();
        if (!field->saveFullImageWithImage(picture, contentView_->characters())) {
            field->pen.isTuYaMode = savedMode;
            return;  // the work stays here, for another try
        }
    }
    if (!field->filePath().empty()) pen_.isTuYaMode = field->pen.isTuYaMode;
    field->pen = pen_;
    sourceCtrl_ = nullptr;  // a second tap while the screen leaves saves nothing
    close();
    RunLoop::main().callAfter(0, field.get(), [view = field.get()] {
        const JRef<View*> kept = view;
        view->savedCallback(newString(view->filePath()));
    });
}
