// The tags of texts, lines and pictures.
#include "html/ViewTable.h"
#include "html/view/text/ArtFontView.h"
#include "html/view/text/BRView.h"
#include "html/view/text/HRuleView.h"
#include "html/view/text/ImgView.h"
#include "html/view/text/LabelView.h"
#include "html/view/text/ListTextView.h"
#include "html/view/text/MarqueeListView.h"
#include "html/view/text/MarqueeView.h"
#include "html/view/text/ParagraphView.h"
#include "html/view/text/ParagraphView2.h"

ViewTable textViews() {
    return {
        {TagP2, make<ParagraphView2>},   {TagP, make<ParagraphView>},
        {TagFont, make<LabelView>},      {TagHr, make<HRuleView>},
        {TagImg, make<ImgView>},         {TagMarquee, make<MarqueeView>},
        {TagArtfont, make<ArtFontView>}, {TagMarqueelist, make<MarqueeListView>},
        {TagText, make<LabelView>},      {TagBr, make<BRView>},
        {TagOl, make<OlView>},           {TagLi, make<LiView>},
        {TagUl, make<UlView>},
    };
}
