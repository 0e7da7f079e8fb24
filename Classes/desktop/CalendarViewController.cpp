#include "Classes/desktop/CalendarViewController.h"

#include <cmath>

#include "Classes/common/Column.h"
#include "Classes/common/Look.h"
#include "Classes/desktop/LunarText.h"
#include "platform/device/Language.h"
#include "platform/loop/RunLoop.h"
#include "platform/views/CALayer.h"
#include "view/screens/ScreenUtils.h"

namespace {

constexpr double ClockCheck = 0.8;  // seconds
constexpr CGFloat WordsLeft = 156;

constexpr const char* Months[] = {"Jan.", "Feb.", "Mar.", "Apr.", "May.", "Jun.",
                                  "Jul.", "Aug.", "Sep.", "Oct.", "Nov.", "Dec"};

std::shared_ptr<UILabel> label(Look::Text style, CGFloat size, const UIColor& color) {
    const auto made = Look::label(style);
    made->setFont(made->font().fontWithSize(size));
    made->setTextColor(color);
    return made;
}

}  // namespace

void CalendarViewController::viewDidLoad() {
    view()->setFrame({{}, Size});
    view()->setBackgroundColor(UIColor());
    dayLabel_ = label(Look::Text::Display, 76, Look::color(Palette::Accent));
    dayLabel_->setTextAlignment(UITextAlignmentCenter);
    dayLabel_->setFrame({0, 0, Size.height, Size.height});
    dayLabel_->setBackgroundColor(Look::color(Palette::Surface));
    dayLabel_->layer()->setCornerRadius(2 * Palette::CardRadius);
    view()->addSubview(dayLabel_);

    const auto words = std::make_shared<Column>(4);
    weekDayLabel_ = words->add(label(Look::Text::Display, 36, Look::color(Palette::OnAccent)));
    dateLabel_ = words->add(label(Look::Text::Body, 20, UIColor::colorWithWhite(1, 0.9)));
    lunarLabel_ = words->add(label(Look::Text::Body, Palette::BodySize, UIColor::colorWithWhite(1, 0.8)));
    Column::show(*lunarLabel_, !Utils::isSystemUseEnglish());
    setData();
    const CGFloat width = Size.width - WordsLeft, height = Look::heightOf(*words, width);
    words->setFrame({WordsLeft, std::floor((Size.height - height) / 2), width, height});
    view()->addSubview(words);
    changeCalendarContentIfNeed();
}

void CalendarViewController::setData() {
    const NSDate now = NSDate::date();
    const NSDateComponents& today = shown_ = NSCalendar().components(now);
    const std::string language = Language::spoken();
    const auto written = [&](const char* pattern) {
        NSDateFormatter formatter(pattern);
        formatter.setLocale(language);
        return formatter.stringFromDate(now);
    };
    dayLabel_->setText(std::to_string(today.day));
    dateLabel_->setText(language == "en" ? std::to_string(today.year) + " year " + Months[today.month - 1]
                                         : written(language == "zh" ? "yyyy年M月" : "MMM yyyy"));
    weekDayLabel_->setText(written("EEEE"));
    lunarLabel_->setText(language == "zh" ? lunarText(today.year, today.month, today.day) : "");
}

void CalendarViewController::changeCalendarContentIfNeed() {
    const NSDateComponents today = NSCalendar().components(NSDate::date());
    if (today.year != shown_.year || today.month != shown_.month || today.day != shown_.day) setData();
    RunLoop::main().callAfter(ClockCheck, this, [this] { changeCalendarContentIfNeed(); });
}
