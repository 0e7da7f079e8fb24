#include "markup/AttributeFont.h"

JRef<AttributeFont*> AttributeFont::clone() const {
    JRef<AttributeFont*> copy = new AttributeFont(*this);
    copy->tagIds = new ArrayList(*tagIds);
    copy->height = copy->className = copy->id = nullptr;
    return copy;
}
