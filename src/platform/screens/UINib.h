// Screen layouts: small XML files in the resources, one element for each view, named by its class.
//
//   <layout>
//     <UIView outlet="view" frame="0 0 320 460" background="#ffffff">
//       <UIButton frame="10 10 80 40" autoresizing="18" title="common.ok" action="onOk"/>
//     </UIView>
//   </layout>
//
// Texts are keys of the client's texts. Missing files, classes and keys are reported when they are loaded.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "platform/views/UIView.h"

class UINib {
  public:
    using ActionHandler = std::function<void(const std::string& action, UIView& sender)>;

    /// The layout of that name; on a tablet one with "ForPad", "Pad" or "4Pad" at its end goes first. None
    /// when there is no such file or it can't be read. The actions of its buttons call the handler.
    static std::unique_ptr<UINib> nibWithNibName(const std::string& name, ActionHandler onAction = {});
    static std::unique_ptr<UINib> nibWithData(const std::string& xml, ActionHandler onAction = {});

    /// The outermost views in the order of the file, without hidden templates.
    const std::vector<std::shared_ptr<UIView>>& topLevelObjects() const { return top_; }
    /// The view with that outlet name, or none.
    std::shared_ptr<UIView> outlet(const std::string& name) const;
    template <class T>
    std::shared_ptr<T> outlet(const std::string& name) const {
        return std::dynamic_pointer_cast<T>(outlet(name));
    }
    /// The hidden template with that tag, or none: it lends its frame.
    std::shared_ptr<UIView> templateWithTag(int tag) const;
    /// An attribute that the view's class doesn't know, for the screen's own use; empty when it isn't there.
    std::string attribute(const UIView* view, const std::string& name) const;

    /// Makes further classes known to layout files. Called at start-up, by whoever owns the class.
    using Maker = std::shared_ptr<UIView> (*)(const CGRect& frame);
    static void registerClass(const std::string& name, Maker maker);

  private:
    friend class NibReader;
    std::vector<std::shared_ptr<UIView>> top_;
    std::vector<std::shared_ptr<UIView>> templates_;  // hidden, only lend their frames
    std::map<std::string, std::weak_ptr<UIView>> outlets_;
    std::map<const UIView*, std::map<std::string, std::string>> attributes_;
};
