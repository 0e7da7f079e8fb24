#include <gtest/gtest.h>
#include <chrono>
#include "html/js/JScript.h"
#include <js/GCAPI.h>
#include "html/js/ScriptEngine.h"
static double now(){ return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }
TEST(Tmp, memory) {
    JSContext* cx = ScriptEngine::get().context();
    auto mem=[&]{ JS_GC(cx); return JS_GetGCParameter(cx, JSGC_BYTES); };
    printf("start %u\n", mem());
    std::vector<JRef<JScript*>> pages;
    double t=now();
    for (int i = 0; i < 20; i++) {
        JRef<JScript*> s = new JScript(nullptr);
        s->parseScript(newString("var a = [1,2,3]; function f(x) { return x.map(function(y){return y*2;}).join(','); } var r = f(a); var d = String(new RegExp('a')); var p=new ParamerInfo(); p.key=5; var o = JSON.stringify({a:1});"));
        pages.push_back(s);
        if (i==0) printf("first %g ms\n", (now()-t)*1e3);
    }
    printf("20 pages %g ms each\n", (now()-t)*1e3/20);
    printf("20 pages %u\n", mem());
    // use up
    t=now();
    EXPECT_EQ(pages[0]->parseScript(newString("var all=[]; while(true) all.push({x:'abc'+all.length});")), 0);
    printf("oom after %g\n", now()-t);
    pages[0]->parseScript(newString("all=null"));
    printf("after oom %u\n", mem());
    EXPECT_EQ(pages[1]->parseScript(newString("f([1])")), 1);
    EXPECT_EQ(pages[1]->parseScript(newString("function r(){ r(); } r();")), 0);
    t=now();
    for (int i=0;i<10000;i++) pages[1]->callFunction(newString("f([1])"));
    printf("handler %g us\n", (now()-t)*1e6/10000);
    t=now();
    pages[1]->parseScript(newString("var p=new ParamerInfo(); for (var i=0;i<1000000;i++) { p.key='a'; }"));
    printf("set %g ns\n", (now()-t)*1e9/1000000);
    t=now();
    pages[1]->parseScript(newString("var p=new ParamerInfo(); for (var i=0;i<1000000;i++) { p.key; }"));
    printf("get %g ns\n", (now()-t)*1e9/1000000);
    pages.clear();
    JScript::collectGarbage();
    printf("end %u\n", mem());
}
#include "event/Alerts.h"
#include "os/ResMng.h"
namespace Utils { void showAlert(int, const JRef<String*>& t, const JRef<String*>& m, const JRef<String*>&, JsCallBack*, const JRef<String*>&, AlertDelegate*, bool) { printf("ALERT %s: %s\n", t->c_str(), m->c_str()); } }
std::string ResMng::getResVal(const std::string& k) { return k; }
