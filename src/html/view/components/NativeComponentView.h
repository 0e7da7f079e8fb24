// The place of a native component in a page. It hands the component the element's attributes and children,
// its size and the life of the page, and submits the value that the component has set.
#pragma once

#include "html/view/core/View.h"
#include "html/view/form/Field.h"

class KestPlugin_Component;

class NativeComponentView : public View, public Field {
  public:
    explicit NativeComponentView(Element* element);
    ~NativeComponentView() override;

    /// Null when no factory could make it; the view then takes no room.
    KestPlugin_Component* component() const { return component_.get(); }
    /// Opens a link for the component.
    void callJsScript(const std::string& link);
    void setValue(const JRef<String*>& newValue);
    JRef<String*> getValue() override;
    void getParagraphPostParams(const JRef<LinkerHashMap*>& params) override {
        View::getParagraphPostParams(params);
    }
    void setDefaultValue() override { giveValue(defaultValue); }
    std::optional<KeptValue> getCacheValue() override { return KeptValue{getValue()->str()}; }
    void setCacheValue(const KeptValue& kept) override { giveValue(newString(kept.text)); }

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    int getAlignment(int axis, int) override;
    void createSysView() override;
    void removeView() override;
    void placeNativeParts() override;
    void childViewOnStart() override;
    void childViewOnStop() override;
    void didEnterBackground() override;
    void didBecomeActive() override;

  private:
    void createComponent();
    /// Lets the component know as well.
    void giveValue(const JRef<String*>& newValue);

    std::shared_ptr<KestPlugin_Component> component_;
    std::shared_ptr<UIView> componentView_;
    bool isStarted_ = false;
};
