#include "html/ViewRegister.h"

#include "html/view/core/View.h"

void ViewRegister::add(const JRef<String*>& key, View* view) {
    if (!isEmpty(key)) lists_[key->str()].places.push_back(view);
}

void ViewRegister::remove(const JRef<String*>& key, View* view) {
    if (isEmpty(key)) return;
    const auto found = lists_.find(key->str());
    if (found == lists_.end()) return;
    List& list = found->second;

    // From both ends inwards, as views mostly go from one of them.
    size_t front = list.begin, back = list.places.size();
    size_t place = list.places.size();
    while (front < back) {
        if (list.places[front] == view) {
            place = front;
            break;
        }
        if (list.places[--back] == view) {
            place = back;
            break;
        }
        front++;
    }
    if (place == list.places.size()) return;
    list.places[place] = nullptr;
    while (!list.places.empty() && !list.places.back()) list.places.pop_back();
    while (list.begin < list.places.size() && !list.places[list.begin]) list.begin++;
    if (list.places.empty()) lists_.erase(found);
}

const ViewRegister::List* ViewRegister::find(const JRef<String*>& key) const {
    if (!key) return nullptr;
    const auto found = lists_.find(key->str());
    return found == lists_.end() ? nullptr : &found->second;
}

std::vector<View*> ViewRegister::views(const JRef<String*>& key) const {
    std::vector<View*> result;
    if (const List* list = find(key)) {
        for (size_t i = list->begin; i < list->places.size(); i++)
            if (list->places[i]) result.push_back(list->places[i]);
    }
    return result;
}

JRef<ArrayList*> ViewRegister::list(const JRef<String*>& key) const {
    JRef<ArrayList*> result = new ArrayList();
    for (View* view : views(key)) result->addElement(view);
    return result;
}

View* ViewRegister::first(const JRef<String*>& key) const {
    const List* list = find(key);
    return list ? list->places[list->begin] : nullptr;
}

View* ViewRegister::last(const JRef<String*>& key) const {
    const List* list = find(key);
    return list ? list->places.back() : nullptr;
}

std::vector<std::string> ViewRegister::keys() const {
    std::vector<std::string> result;
    for (const auto& entry : lists_) result.push_back(entry.first);
    return result;
}
