#include "html/ViewRegister.h"

#include "html/view/core/View.h"

static uint64_t lastState = 0;

void ViewRegister::add(const JRef<String*>& key, View* view) {
    if (isEmpty(key)) return;
    if (const auto found = lists_.find(key); found != lists_.end()) {
        found->second.places.push_back(view);
        found->second.state = ++lastState;
        return;
    }
    const auto [known, isNew] = singles_.try_emplace(key, view);
    if (isNew) return;
    lists_[key] = {.places = {known->second, view}, .state = ++lastState};
    singles_.erase(known);
}

void ViewRegister::clear() {
    singles_.clear();
    lists_.clear();
}

View* ViewRegister::single(const JRef<String*>& key) const {
    const auto found = key ? singles_.find(key) : singles_.end();
    return found == singles_.end() ? nullptr : found->second;
}

void ViewRegister::remove(const JRef<String*>& key, View* view) {
    if (isEmpty(key)) return;
    if (single(key) == view) singles_.erase(key);
    const auto found = lists_.find(key);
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
    list.gaps++;
    list.state = ++lastState;
    for (; list.begin < list.places.size() && !list.places.back(); list.gaps--) list.places.pop_back();
    for (; list.begin < list.places.size() && !list.places[list.begin]; list.gaps--) list.begin++;
    if (list.begin == list.places.size()) lists_.erase(found);
}

const ViewRegister::List* ViewRegister::find(const JRef<String*>& key) const {
    if (!key) return nullptr;
    const auto found = lists_.find(key);
    return found == lists_.end() ? nullptr : &found->second;
}

std::vector<View*> ViewRegister::views(const JRef<String*>& key) const {
    if (View* only = single(key)) return {only};
    std::vector<View*> result;
    if (const List* list = find(key)) {
        result.reserve(list->places.size() - list->begin);
        for (size_t i = list->begin; i < list->places.size(); i++)
            if (list->places[i]) result.push_back(list->places[i]);
    }
    return result;
}

ViewRegister::InPlace ViewRegister::viewsInPlace(const JRef<String*>& key) {
    if (const auto only = key ? singles_.find(key) : singles_.end(); only != singles_.end())
        return {{&only->second, 1}};
    const auto found = key ? lists_.find(key) : lists_.end();
    if (found == lists_.end()) return {};
    List& list = found->second;
    if (list.gaps > 0) {
        std::erase(list.places, nullptr);
        list.begin = list.gaps = 0;
    }
    return {std::span(list.places).subspan(list.begin), list.state};
}

JRef<ArrayList*> ViewRegister::list(const JRef<String*>& key) const {
    JRef<ArrayList*> result = new ArrayList();
    for (View* view : views(key)) result->addElement(view);
    return result;
}

View* ViewRegister::first(const JRef<String*>& key) const {
    const List* list = find(key);
    return list ? list->places[list->begin] : single(key);
}

View* ViewRegister::last(const JRef<String*>& key) const {
    const List* list = find(key);
    return list ? list->places.back() : single(key);
}
