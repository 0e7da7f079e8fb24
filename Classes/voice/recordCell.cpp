#include "Classes/voice/recordCell.h"

#include "Classes/common/Look.h"
#include "Classes/common/TapControl.h"
#include "html/view/record/Recording.h"

namespace {
constexpr CGFloat MarkSize = 24;
constexpr CGFloat PlaySize = 40;
constexpr CGFloat TextLeft = 2 * Palette::Margin + MarkSize;
constexpr CGFloat WhenWidth = 80;
}  // namespace

recordCell::recordCell()
    : ListCell(Identifier),
      radioView_(std::make_shared<IconView>(Icon::None, Look::color(Palette::OnAccent))),
      actionIcon_(std::make_shared<IconView>(Icon::Play, UIColor())),
      timeLabel_(Look::label(Look::Text::Strong)),
      dateLabel_(Look::label(Look::Text::Caption)),
      totalTimeLabel_(Look::label(Look::Text::Detail)),
      actionButton_(std::make_shared<TapControl>()) {
    radioView_->setFrame({Palette::Margin, (Height - MarkSize) / 2, MarkSize, MarkSize});
    actionIcon_->setFrame({(Height - PlaySize) / 2, (Height - PlaySize) / 2, PlaySize, PlaySize});
    actionIcon_->setUserInteractionEnabled(false);
    actionButton_->addSubview(actionIcon_);
    totalTimeLabel_->setTextAlignment(UITextAlignmentRight);
    for (const auto& part : std::initializer_list<std::shared_ptr<UIView>>{radioView_, timeLabel_, dateLabel_,
                                                                           totalTimeLabel_, actionButton_})
        addSubview(part);
    setLine(Look::color(Palette::Separator), TextLeft);
}

void recordCell::processData(const Recording& recording, bool isPlaying) {
    timeLabel_->setText(recording.createTime);
    dateLabel_->setText(recording.createDate);
    totalTimeLabel_->setText(recording.lengthText());
    radioView_->setIcon(recording.isSelected ? Icon::Check : Icon::None);
    radioView_->setTile(Look::color(recording.isSelected ? Palette::Accent : Palette::Separator),
                        MarkSize / 2);
    actionIcon_->setIcon(isPlaying ? Icon::Pause : Icon::Play);
    actionIcon_->setColor(Look::color(isPlaying ? Palette::OnAccent : Palette::Accent));
    actionIcon_->setTile(Look::color(isPlaying ? Palette::Accent : Palette::AccentTint), PlaySize / 2);
    setNeedsLayout();
}

void recordCell::layoutSubviews() {
    ListCell::layoutSubviews();
    const CGFloat buttonLeft = contentView()->frame().right() - Height, lengthLeft = TextLeft + WhenWidth;
    placeTexts(*timeLabel_, *dateLabel_, TextLeft, WhenWidth);
    totalTimeLabel_->setFrame({lengthLeft, 0, std::max(0.0, buttonLeft - lengthLeft), Height});
    actionButton_->setFrame({buttonLeft, 0, Height, Height});
}
