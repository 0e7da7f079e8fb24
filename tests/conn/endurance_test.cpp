// Many requests and large ones: no answer is lost, nothing stays behind.
#include <unistd.h>

#include <fstream>

#include "ConnectedClient.h"
#include "conn/RequestOwners.h"
#include "event/SubmitFormEvent.h"
#include "html/js/net/AjaxManager.h"
#include "html/js/net/JSAjaxValue.h"

namespace {

long megabytesInUse() {
    long pages = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> pages >> resident;
    return resident * sysconf(_SC_PAGESIZE) >> 20;
}

class LargeForm : public Object, public SubmittingForm {
  public:
    Hearer callResultFunction(int status, const JRef<ByteStream*>&, const std::string&) override {
        answers += status == 200;
        return Hearer::Script;
    }
    int answers = 0;
};

class Endurance : public ConnectedClient {};

}  // namespace

TEST_F(Endurance, thousandScriptRequestsGetTheirOwnAnswers) {
    const JRef<HtmlPage*> page = new HtmlPage(newString("notes"));
    long before = 0;
    for (int i = 0; i < 1000; ++i) {
        const JRef<JSAjaxValue*> ajax = new JSAjaxValue();
        ajax->info->page = page.get();
        ajax->info->url = newString("http://x/echo");
        ajax->info->method = newString("post");
        ajax->info->data = newString("number " + std::to_string(i));
        AjaxManager::getInstance()->processAjaxReq(ajax.get());
        settle();
        ASSERT_EQ(ajax->info->status, 200) << i;
        ASSERT_GE(
            ajax->info->responseText->indexOf(("\"body\":\"number " + std::to_string(i) + "\"").c_str()), 0);
        if (i == 100) before = megabytesInUse();
    }
    EXPECT_LT(megabytesInUse() - before, 350);  // the sanitizer keeps freed memory for a while
}

TEST_F(Endurance, fiftyLargeUploadsArriveWhole) {
    std::string content(10 << 20, '\0');
    for (size_t i = 0; i < content.size(); ++i) content[i] = char(i * 31 + i / 256);
    const std::string path = write("data/tmp/large.bin", content);
    const JRef<LargeForm*> form = new LargeForm();
    long before = 0;
    for (int i = 0; i < 50; ++i) {
        auto* event = new SubmitFormEvent();
        event->appId_ = newString("notes");
        event->params->put(("@f.data=" + std::to_string(content.size())).c_str(), path.c_str());
        event->caller = form;
        EventManager::getInstance()->postEvent(ModuleConnect, event);
        settle();
        ASSERT_EQ(form->answers, i + 1);
        const auto uploads = server.platform().uploads();
        ASSERT_EQ(uploads.size(), 1u);
        ASSERT_NE(uploads.begin()->second.find(content), std::string::npos);
        server.reset();
        if (i == 5) before = megabytesInUse();
    }
    EXPECT_LT(megabytesInUse() - before, 350);  // the sanitizer keeps freed memory for a while
}
