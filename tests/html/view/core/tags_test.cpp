// The table of tags against the views that stand for them. A new tag whose view is missing, or is of another
// kind than its row says, fails here.
#include "html/ViewFactory.h"
#include "html/ViewTable.h"
#include "html/view/core/BlockView.h"
#include "markup/Element.h"
#include "markup/HtmlConst.h"
#include "support/ShownPage.h"
#include "support/StorageRoot.h"

namespace {

struct Tags : StorageRoot {};

TEST_F(Tags, EachMakesTheViewThatItsKindPromises) {
    ShownPage shown("<html><body/></html>");
    std::vector<std::string> types[TagCount];
    for (const ViewTable& table : allViewTables())
        for (const ViewRow& row : table) types[row.tag].emplace_back(row.type ? row.type : "");
    for (int tag = 0; tag < TagCount; ++tag) {
        const TagKind kind = HtmlConst::kindOf(tag);
        const std::string name = HtmlConst::tagName(_HTMLID(tag))->str();
        EXPECT_EQ(types[tag].empty(),
                  kind == TagKind::Silent || (kind == TagKind::Inline && tag != TagInline))
            << name;
        for (const std::string& type : types[tag]) {
            const JRef<Element*> element = new Element(shown.page().getDocument(), nullptr, 0, 0);
            element->tagId = int16_t(tag);
            element->attributes->setAttribute(AttrType, newString(type));
            const JRef<View*> view = ViewFactory::create(element.get());
            ASSERT_TRUE(view) << name << " " << type;
            EXPECT_EQ(bool(dynamic_cast<BlockView*>(view.get())), HtmlConst::isContainer(tag)) << name;
        }
    }
}

}  // namespace
