#include "os/xml/DomElement.h"

#include "os/base/Texts.h"
#include "os/utils/Files.h"

namespace {
JRef<String*> orEmpty(const JRef<String*>& text) {
    return text ? text : new String();
}
bool isNamed(const DomElement& element, const String& name) {
    return element.name ? element.name->compareTo(name) == 0 : name.length() == 0;
}
}  // namespace

DomElement::~DomElement() {
    for (int i = 0; i < children.length(); ++i) {
        auto* child = children.at<DomElement*>(i);
        if (child->parent == this) child->parent = nullptr;  // a script may hold it longer
    }
}

JRef<String*> DomElement::getName() const {
    return orEmpty(name);
}
JRef<String*> DomElement::getText() const {
    return orEmpty(text);
}
JRef<String*> DomElement::getAttribute(const JRef<String*>& attribute) const {
    return orEmpty(jrefCast<String*>(attributes.get(attribute)));
}
JRef<String*> DomElement::getAttribute(const char* attribute) const {
    return orEmpty(jrefCast<String*>(attributes.get(attribute)));
}

void DomElement::setAttribute(const JRef<String*>& attribute, const JRef<String*>& value) {
    attributes.put(attribute, orEmpty(value));
}
void DomElement::setAttribute(const char* attribute, const char* value) {
    attributes.put(attribute, value);
}
void DomElement::removeAttribute(const JRef<String*>& attribute) {
    attributes.remove(attribute);
}

void DomElement::appendChild(const JRef<DomElement*>& child) {
    if (!child) return;
    for (const DomElement* above = this; above; above = above->parent) {
        if (above == child.get()) return;  // a tree that holds itself has no end
    }
    child->parent = this;
    children.addElement(child);
}
bool DomElement::removeChild(const JRef<DomElement*>& child) {
    if (!child || !children.remove(child)) return false;
    child->parent = nullptr;
    return true;
}

JRef<DomElement*> DomElement::selectChildNode(const JRef<String*>& childName) const {
    return selectChildNode(cText(childName));
}
JRef<DomElement*> DomElement::selectChildNode(const char* childName) const {
    const String wanted(childName);
    for (int i = 0; i < children.length(); ++i) {
        if (isNamed(*children.at<DomElement*>(i), wanted)) return children.at<DomElement*>(i);
    }
    return nullptr;
}

JRef<ArrayList*> DomElement::selectChildNodes(const JRef<String*>& childName) const {
    return selectChildNodes(cText(childName));
}
JRef<ArrayList*> DomElement::selectChildNodes(const char* childName) const {
    const String wanted(childName);
    const JRef<ArrayList*> found = new ArrayList();
    for (int i = 0; i < children.length(); ++i) {
        if (isNamed(*children.at<DomElement*>(i), wanted)) found->addElement(children.elementAt(i));
    }
    return found;
}

JRef<ArrayList*> DomElement::selectNodesByName(const JRef<String*>& wanted) {
    const JRef<ArrayList*> found = new ArrayList();
    collect(cText(wanted), *found);
    return found;
}
void DomElement::collect(const String& wanted, ArrayList& into) {
    if (isNamed(*this, wanted)) into.addElement(this);
    for (int i = 0; i < children.length(); ++i) children.at<DomElement*>(i)->collect(wanted, into);
}

JRef<String*> DomElement::toXml() const {
    std::string xml;
    write(xml);
    return newString(xml);
}
void DomElement::write(std::string& to) const {
    const bool named = !isEmpty(name);
    if (named) {
        to.append("<").append(name->str()).append(" ");
        attributes.beginInterate();
        for (int i = 0; i < attributes.size(); ++i) {
            to.append(textOf(attributes.keyAt(i).get())).append("=\"");
            to.append(textOf(attributes.valueAt(i).get())).append("\" ");
        }
        attributes.endInterate();
        to += ">";
    }
    if (!children.isEmpty()) to += "\r\n";
    for (int i = 0; i < children.length(); ++i) children.at<DomElement*>(i)->write(to);
    if (children.isEmpty() && text) to += text->str();
    if (named) to.append("</").append(name->str()).append(">\r\n");
}

bool DomElement::toXmlFile(const JRef<String*>& path) const {
    return Utils::writeTxtFile(path, toXml());
}
