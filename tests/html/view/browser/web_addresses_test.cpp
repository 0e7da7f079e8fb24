#include "html/view/browser/WebAddresses.h"

#include <gtest/gtest.h>

#include <ctime>
#include <string>

namespace {

std::string listed(const std::string& page) {
    std::string list;
    for (const auto find :
         {WebAddresses::bases, WebAddresses::resources, WebAddresses::backgrounds, WebAddresses::handlers})
        for (const WebAddress& one : find(page)) list += page.substr(one.position, one.length) + "|";
    return list;
}

TEST(WebAddresses, AreFoundWhateverStandsAroundThem) {
    const std::pair<const char*, const char*> cases[] = {
        {"<img alt=src src = a.png><img src=''><img>src=no", "a.png|"},
        {"<script src=\"a>b\"></script><link rel=x href='c'>", "a>b|c|"},
        {"<img src=a<img src=b", "a<img|"},
        {"background:red url( a b ) background-image : url(\"c)\") background:;url(no) background:url()",
         "a b|c)|"},
        {"<p onclick='a' ontouchstart=\"b\" onclick=no onclick='no", "a|b|"},
        {"<img alt='a > b' hidden\n\ttitle=it's data-src=a src=no><img src='' data-src=\"b\"/>", "a|b|"},
        {"<IMG\n SRC = a><Link\r\nHREF='b'><imgx src=no><img/><BASE\tHref=\"c\"><link rel=x><IMG\nSRC=d",
         "c|a|b|d|"},
        {"<img src=a srcset='b 2x,c 3x, d,e, (1).png 1.5x , data:f,g'><source\nsrcset=h src=no><img "
         "srcset='{{no}}'>",
         "a|b|c|d,e|(1).png|data:f,g|h|"},
        {"<p style='background:url(&quot;a(1)&quot;)'><p style=\"background-image: url( &#39;b&#39; )\">"
         "<p style='background:url(&quot;no)'>",
         "a(1)|b|"},
        {"<img :src='no' src='a'alt><img alt='it's' src='b'><img src='{{no}}'><img src=`${no}`>", "a|b|"},
        // What strangers have typed, and comments.
        {"<a title='<img src=' name='b'><a title='<img srcset='>c <b class='d'><a title='<base href=e '>",
         ""},
        {"<!-- <base href=a><img src=b> --><img alt='<img src=c>' src=d><p title='>'><base href=e>", "e|d|"},
        {"<a title='background:url(' id=')'><a title=\"background:url(\"id=\") onfocus=a() \">", ""},
        {"<style><!-- b{} </style><img src=a><script><!-- </script><img src=b>", "a|b|"},
        // Scripts, and what strangers have typed there.
        {R"(<script>["<img srcset=", 1, "b"]; "<img srcset=" + f(a, b) + ">"; a<b</script><img src=c>)",
         "c|"},
        {R"(a = "<img src=" + b + ">"; ["<img src=", b, ">"]; "<img src=\"b\">"; '<img src="a">')", "a|"},
        {R"({"a": "<img ", "b": 1}; src = c; {"a": "onclick=","b": "onclick=" })", ""},
        {R"('<img src="/a/' + n + '.png">'; "<img src='"+a+"'>"; "<img src=".concat(a, ">"))", ""},
        {"`<img src=\"${a}.png\"><img src='{{a}}'><img :src='a'><p onclick='${a}'>`", ""},
        {R"-('background:url(a/' + n + ')'; "background:url('a/" + n + "')"; "background:url(" + n + ")")-",
         ""},
        {R"("<p onclick='"+a+"'>"; '<p onclick="' + a + '">'; <p onclick="b.onclick='c'">)", ""},
        {R"-(/<img src="(.*?)"/; /<img src="([^"]+)"/; /<img src='.*?'/; '<img src="$1">')-", ""},
        {R"-(/<script src=.+?>/; /onclick="[^"]*"/g; <p onclick="(a || b).onclick='c'">)-", ""},
        {"<img src=../a><img src='.\\b'><base href='.'><img src=?c><img src=/(d)>", ".|../a|.\\b|?c|/(d)|"},
        {"<img src='(1).png'><img src='[2] $3.jpg'><p onclick='$(this).hide()'>", "(1).png|[2] $3.jpg|"}};
    for (const auto& [page, addresses] : cases) EXPECT_EQ(listed(page), addresses) << page;
}

/// Each of them once took minutes.
TEST(WebAddresses, HostileTextTakesNoLongerThanOther) {
    for (const std::string part :
         {"<img ", "<input <base ", "<img src", "<img src <link href ", "<img src=' ", "<img ' a='",
          "<img >src=a ", "<img >src=\"", "background:", "background: url(a ", "background:;url('",
          "background:;url(a ", "background:url(\"", "background:url(a<", "onclick=", "onclick='a\" ",
          "onclick=\"' ", "src=          "}) {
        std::string page;
        while (page.size() < 200'000) page += part;
        for (const char* end : {"", "'>"}) {
            const std::clock_t start = std::clock();  // of this process alone: the machine may be busy
            listed(page + end);
            EXPECT_LT(std::clock() - start, 3 * CLOCKS_PER_SEC) << part << end;
        }
    }
}

}  // namespace
