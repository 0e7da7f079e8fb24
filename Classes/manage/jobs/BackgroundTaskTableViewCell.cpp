#include "Classes/manage/jobs/BackgroundTaskTableViewCell.h"

#include "Classes/common/ActionButton.h"
#include "Classes/common/Look.h"
#include "conn/background/BgServiceStatus.h"
#include "os/utils/Text.h"
#include "platform/controls/UIProgressView.h"
#include "platform/views/TouchDispatcher.h"

namespace {

constexpr CGFloat IconSize = 44;
constexpr CGFloat TextLeft = 70;
constexpr CGFloat Side = 12;
constexpr CGFloat PercentWidth = 40;

struct Standing {
    const char* textKey;  // none for a result that only the server knows
    Icon icon;
    unsigned color;
};

Standing standingOf(const BgServiceStatus& job) {
    if (job.status == BgServiceStatus::Running) return {nullptr, Icon::Upload, Palette::Accent};
    switch (job.result) {
        case BgServiceStatus::Waiting:
            if (job.state == JobState::Refused) break;  // the server's number happens to be the same
            return {"backgroundtask.upload.wait", Icon::Clock, Palette::SecondaryText};
        case BgServiceStatus::Succeeded:
            return {"backgroundtask.upload.success", Icon::Check, Palette::Success};
        case BgServiceStatus::Failed:
            break;
        default:
            return {nullptr, Icon::Info, Palette::SecondaryText};
    }
    return {"backgroundtask.upload.failure", Icon::Warning, Palette::Danger};
}

}  // namespace

BackgroundTaskTableViewCell::BackgroundTaskTableViewCell()
    : ListCell(Identifier),
      iconView_(std::make_shared<IconView>(Icon::Upload, Look::color(Palette::OnAccent))),
      labelTitle_(Look::label(Look::Text::Strong)),
      labelStatus_(Look::label(Look::Text::Detail)),
      labelSizeProgress_(Look::label(Look::Text::Caption)),
      labelPercentProgress_(Look::label(Look::Text::Caption)),
      progressBar_(std::make_shared<UIProgressView>()),
      buttonCancelDelete_(std::make_shared<ActionButton>(ActionButton::Kind::Secondary, "")) {
    setHighlightColor(backgroundColor());
    setLine(Look::color(Palette::Separator), TextLeft);
    iconView_->setFrame({Side + 2, (Height - IconSize) / 2, IconSize, IconSize});
    labelPercentProgress_->setTextAlignment(UITextAlignmentRight);
    progressBar_->setProgressTintColor(Look::color(Palette::Accent));
    progressBar_->setTrackTintColor(Look::color(Palette::Separator));
    buttonCancelDelete_->setCompact();
    buttonCancelDelete_->onTap(this, [this] { onButtonCancelDelete(); });
    for (const auto& part : std::initializer_list<std::shared_ptr<UIView>>{
             iconView_, labelTitle_, labelStatus_, labelSizeProgress_, labelPercentProgress_, progressBar_,
             buttonCancelDelete_})
        addSubview(part);
}

void BackgroundTaskTableViewCell::initial(const BgServiceStatus& job) {
    const Standing standing = standingOf(job);
    requestId_ = job.requestId;
    isUploading_ = job.status == BgServiceStatus::Running;
    iconView_->setIcon(standing.icon);
    iconView_->setTile(Look::color(standing.color), IconSize / 2);
    labelTitle_->setText(job.jobName->str());
    labelStatus_->setText(standing.textKey ? NSLocalizedString(standing.textKey) : "");
    labelStatus_->setHidden(isUploading_);
    progressBar_->setHidden(!isUploading_);
    progressBar_->setProgress(0);
    buttonCancelDelete_->setTitle(NSLocalizedString(isUploading_ ? "common.cancel" : "common.delete"));
    labelSizeProgress_->setText(isUploading_ ? "" : job.endTime->str());
    labelPercentProgress_->setText("");
    if (isUploading_) updateProgress(job);
    setNeedsLayout();
}

void BackgroundTaskTableViewCell::updateProgress(const BgServiceStatus& job) {
    if (job.totalByte <= 0) return;
    const long sent = std::min(job.uploadedByte, job.totalByte);
    progressBar_->setProgress(double(sent) / double(job.totalByte));
    labelPercentProgress_->setText(std::to_string(sent * 100 / job.totalByte) + "％");
    labelSizeProgress_->setText(Utils::parseFileSizeToString(job.uploadedByte)->str() + "/" +
                                Utils::parseFileSizeToString(job.totalByte)->str());
}

void BackgroundTaskTableViewCell::onButtonCancelDelete() {
    if (TouchDispatcher::goesOnTapping()) return;  // the next job has come under the finger
    if (!delegate_) return;
    if (isUploading_)
        delegate_->cancelBackgroundTask(requestId_);
    else
        delegate_->deleteBackgroundTask(requestId_);
}

void BackgroundTaskTableViewCell::layoutSubviews() {
    const CGSize button = buttonCancelDelete_->sizeThatFits(bounds().size);
    const CGFloat buttonLeft = bounds().size.width - Side - button.width;
    buttonCancelDelete_->setFrame({{buttonLeft, (Height - button.height) / 2}, button});
    const CGFloat width = buttonLeft - Side - TextLeft;
    const CGFloat percentWidth = isUploading_ ? PercentWidth : 0;
    labelTitle_->setFrame({TextLeft, 10, width, 22});
    labelStatus_->setFrame({TextLeft, 32, width, 20});
    progressBar_->setFrame({TextLeft, 39, width, 6});
    labelSizeProgress_->setFrame({TextLeft, 52, width - percentWidth, 18});
    labelPercentProgress_->setFrame({TextLeft + width - percentWidth, 52, percentWidth, 18});
}
