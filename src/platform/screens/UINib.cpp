#include "platform/screens/UINib.h"

#include <QColor>
#include <QXmlStreamReader>
#include <cstdio>
#include <sstream>

#include "platform/controls/UIActivityIndicatorView.h"
#include "platform/controls/UIButton.h"
#include "platform/controls/UIImageView.h"
#include "platform/controls/UILabel.h"
#include "platform/controls/UIProgressView.h"
#include "platform/controls/UISlider.h"
#include "platform/controls/UITextField.h"
#include "platform/controls/UITextView.h"
#include "platform/device/DeviceRecord.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/graphics/UIImage.h"
#include "platform/scroll/UITableView.h"
#include "platform/views/CALayer.h"
#include "platform/web/UIWebView.h"

namespace {

template <class T>
std::shared_ptr<UIView> make(const CGRect& frame) {
    return std::make_shared<T>(frame);
}

std::shared_ptr<UIView> makeCell(const CGRect& frame) {
    auto cell = std::make_shared<UITableViewCell>();
    cell->setFrame(frame);
    return cell;
}

std::map<std::string, UINib::Maker>& classes() {
    static std::map<std::string, UINib::Maker> known = {
        {"UIView", make<UIView>},
        {"UILabel", make<UILabel>},
        {"UIImageView", make<UIImageView>},
        {"UIButton",
         [](const CGRect& frame) -> std::shared_ptr<UIView> { return std::make_shared<UIButton>(frame); }},
        {"UITextField", make<UITextField>},
        {"UITextView", make<UITextView>},
        {"UISlider", make<UISlider>},
        {"UIProgressView", make<UIProgressView>},
        {"UIActivityIndicatorView", make<UIActivityIndicatorView>},
        {"UIScrollView", make<UIScrollView>},
        {"UITableView",
         [](const CGRect& frame) -> std::shared_ptr<UIView> { return std::make_shared<UITableView>(frame); }},
        {"UITableViewCell", makeCell},
        {"UIWebView", make<UIWebView>},
    };
    return known;
}

std::vector<double> numbersIn(const std::string& text) {
    std::istringstream stream(text);
    std::vector<double> numbers;
    for (double number; stream >> number;) numbers.push_back(number);
    return numbers;
}

/// "#rrggbb", "#aarrggbb", a colour's name, or "clear".
UIColor colorFrom(const std::string& text) {
    if (text == "clear") return UIColor::clearColor();
    const QColor color(QString::fromStdString(text));
    return UIColor(color.redF(), color.greenF(), color.blueF(), color.alphaF());
}

/// "14" or "bold 14".
UIFont fontFrom(const std::string& text) {
    const bool bold = text.rfind("bold ", 0) == 0;
    const double size = std::atof(text.c_str() + (bold ? 5 : 0));
    return bold ? UIFont::boldSystemFontOfSize(size) : UIFont::systemFontOfSize(size);
}

UITextAlignment alignmentFrom(const std::string& text) {
    return text == "center"  ? UITextAlignmentCenter
           : text == "right" ? UITextAlignmentRight
                             : UITextAlignmentLeft;
}

std::shared_ptr<UIImage> pictureNamed(const std::string& name) {
    auto image = UIImage::imageNamed(name);
    if (!image) std::fprintf(stderr, "layout: there is no picture \"%s\"\n", name.c_str());
    return image;
}

}  // namespace

/// Reads one file; keeps what can't be set on a view as the view's attributes.
class NibReader {
  public:
    NibReader(UINib& nib, const std::string& xml, UINib::ActionHandler onAction)
        : nib_(nib), reader_(QString::fromStdString(xml)), onAction_(std::move(onAction)) {}

    bool read() {
        if (!reader_.readNextStartElement()) return false;
        while (reader_.readNextStartElement()) {
            const auto view = readView();
            if (view && !view->isHidden()) nib_.top_.push_back(view);
            if (view && view->isHidden()) hidden_.push_back(view);
        }
        nib_.templates_ = std::move(hidden_);
        if (!reader_.hasError()) return true;
        std::fprintf(stderr, "layout: line %d: %s\n", static_cast<int>(reader_.lineNumber()),
                     reader_.errorString().toUtf8().constData());
        return false;
    }

  private:
    std::shared_ptr<UIView> readView() {
        const std::string name = reader_.name().toString().toStdString();
        const auto known = classes().find(name);
        if (known == classes().end()) {
            std::fprintf(stderr, "layout: there is no class \"%s\"\n", name.c_str());
            reader_.skipCurrentElement();
            return {};
        }
        const QXmlStreamAttributes attributes = reader_.attributes();
        const auto place = numbersIn(attributes.value("frame").toString().toStdString());
        const CGRect frame = place.size() == 4 ? CGRect(place[0], place[1], place[2], place[3]) : CGRect();
        const std::shared_ptr<UIView> view = known->second(frame);
        for (const auto& attribute : attributes) {
            const std::string key = attribute.name().toString().toStdString();
            const std::string value = attribute.value().toString().toStdString();
            if (key != "frame" && !set(view, key, value)) nib_.attributes_[view.get()][key] = value;
        }
        while (reader_.readNextStartElement())
            if (const auto child = readView()) view->addSubview(child);
        return view;
    }

    bool set(const std::shared_ptr<UIView>& view, const std::string& key, const std::string& value) {
        return setOnView(view, key, value) || setOnText(*view, key, value) || setOnPicture(*view, key, value);
    }

    bool setOnView(const std::shared_ptr<UIView>& view, const std::string& key, const std::string& value) {
        if (key == "outlet") return nib_.outlets_[value] = view, true;
        if (key == "tag") return view->setTag(std::atoi(value.c_str())), true;
        if (key == "autoresizing")
            return view->setAutoresizingMask(static_cast<unsigned>(std::atoi(value.c_str()))), true;
        if (key == "background") return view->setBackgroundColor(colorFrom(value)), true;
        if (key == "hidden") return view->setHidden(value == "true"), true;
        if (key == "alpha") return view->setAlpha(std::atof(value.c_str())), true;
        if (key == "clips") return view->setClipsToBounds(value == "true"), true;
        if (key == "radius") return view->layer()->setCornerRadius(std::atof(value.c_str())), true;
        if (key == "touches") return view->setUserInteractionEnabled(value == "true"), true;
        if (key == "mode") {
            view->setContentMode(value == "fit"      ? UIViewContentMode::ScaleAspectFit
                                 : value == "fill"   ? UIViewContentMode::ScaleAspectFill
                                 : value == "center" ? UIViewContentMode::Center
                                                     : UIViewContentMode::ScaleToFill);
            return true;
        }
        if (key == "action") {
            auto* const control = dynamic_cast<UIControl*>(view.get());
            if (!control || !onAction_) return false;
            const unsigned event =
                dynamic_cast<UISlider*>(control) ? UIControlEventValueChanged : UIControlEventTouchUpInside;
            control->addTarget(
                nullptr, [handler = onAction_, value](UIControl& sender) { handler(value, sender); }, event);
            return true;
        }
        return false;
    }

    static bool setOnText(UIView& view, const std::string& key, const std::string& value) {
        if (auto* const label = dynamic_cast<UILabel*>(&view)) {
            if (key == "text") return label->setText(NSLocalizedString(value)), true;
            if (key == "font") return label->setFont(fontFrom(value)), true;
            if (key == "color") return label->setTextColor(colorFrom(value)), true;
            if (key == "align") return label->setTextAlignment(alignmentFrom(value)), true;
            if (key == "lines") return label->setNumberOfLines(std::atoi(value.c_str())), true;
        } else if (auto* const button = dynamic_cast<UIButton*>(&view)) {
            if (key == "title") return button->setTitle(NSLocalizedString(value)), true;
            if (key == "font") return button->setFont(fontFrom(value)), true;
            if (key == "color") return button->setTitleColor(colorFrom(value)), true;
        } else if (auto* const field = dynamic_cast<UITextField*>(&view)) {
            if (key == "placeholder") return field->setPlaceholder(NSLocalizedString(value)), true;
            if (key == "font") return field->setFont(fontFrom(value)), true;
            if (key == "color") return field->setTextColor(colorFrom(value)), true;
            if (key == "align") return field->setTextAlignment(alignmentFrom(value)), true;
            if (key == "secure") return field->setSecureTextEntry(value == "true"), true;
            if (key == "border") return field->setBorderStyle(UITextBorderStyle::RoundedRect), true;
            if (key == "clear") return field->setClearButtonMode(UITextFieldViewMode::WhileEditing), true;
        } else if (auto* const area = dynamic_cast<UITextView*>(&view)) {
            if (key == "text") return area->setText(NSLocalizedString(value)), true;
            if (key == "font") return area->setFont(fontFrom(value)), true;
            if (key == "color") return area->setTextColor(colorFrom(value)), true;
            if (key == "editable") return area->setEditable(value == "true"), true;
        }
        return false;
    }

    static bool setOnPicture(UIView& view, const std::string& key, const std::string& value) {
        if (auto* const picture = dynamic_cast<UIImageView*>(&view)) {
            if (key == "image") return picture->setImage(pictureNamed(value)), true;
            if (key == "highlighted") return picture->setHighlightedImage(pictureNamed(value)), true;
        } else if (auto* const button = dynamic_cast<UIButton*>(&view)) {
            if (key == "image") return button->setImage(pictureNamed(value)), true;
            if (key == "pressed")
                return button->setImage(pictureNamed(value), UIControlStateHighlighted), true;
            if (key == "backgroundImage") return button->setBackgroundImage(pictureNamed(value)), true;
            if (key == "pressedBackground")
                return button->setBackgroundImage(pictureNamed(value), UIControlStateHighlighted), true;
        }
        return false;
    }

    UINib& nib_;
    QXmlStreamReader reader_;
    UINib::ActionHandler onAction_;
    std::vector<std::shared_ptr<UIView>> hidden_;
};

std::unique_ptr<UINib> UINib::nibWithData(const std::string& xml, ActionHandler onAction) {
    auto nib = std::make_unique<UINib>();
    return NibReader(*nib, xml, std::move(onAction)).read() ? std::move(nib) : nullptr;
}

std::unique_ptr<UINib> UINib::nibWithNibName(const std::string& name, ActionHandler onAction) {
    std::vector<std::string> names;
    if (DeviceRecord::current().tablet) {
        names = {name + "ForPad", name + "Pad", name + "4Pad"};
        if (name.size() > 2 && name.compare(name.size() - 2, 2, "VC") == 0)
            names.push_back(name.substr(0, name.size() - 2) + "VC4Pad");
    }
    names.push_back(name);
    for (const std::string& candidate : names)
        if (const auto path = NSBundle::mainBundle().pathForResource(candidate, "layout"))
            return nibWithData(std::string(NSFileManager::readFile(*path).view()), std::move(onAction));
    std::fprintf(stderr, "layout: there is no \"%s\"\n", name.c_str());
    return {};
}

std::shared_ptr<UIView> UINib::outlet(const std::string& name) const {
    const auto entry = outlets_.find(name);
    return entry == outlets_.end() ? nullptr : entry->second.lock();
}

std::shared_ptr<UIView> UINib::templateWithTag(int tag) const {
    for (const auto& view : templates_)
        if (auto found = view->viewWithTag(tag)) return found;
    return {};
}

std::string UINib::attribute(const UIView* view, const std::string& name) const {
    const auto known = attributes_.find(view);
    if (known == attributes_.end()) return {};
    const auto entry = known->second.find(name);
    return entry == known->second.end() ? std::string() : entry->second;
}

void UINib::registerClass(const std::string& name, Maker maker) {
    classes()[name] = maker;
}
