#include "conn/PlainHttpNetwork.h"

#include "os/net/Address.h"
#include "platform/net/HttpRequest.h"

PlainHttpNetwork& PlainHttpNetwork::sharedInstance() {
    static PlainHttpNetwork instance;
    return instance;
}

void PlainHttpNetwork::sendHttpRequestWithInfo(const PlainHttpRequest& info) {
    const auto url = webAddress(info.url);
    if (!url) return;
    const auto request = HttpRequest::requestWithURL(*url);
    for (const auto& [name, value] : info.headers) request->addRequestHeader(name, value);
    request->addRequestHeader("User-Agent", "vantro-ios");
    request->addRequestHeader("Accept-Language", "zh-cn");
    request->setUseCookies(false);
    if (!info.body.empty()) request->appendPostData(info.body);
    request->userInfo()["requestid"] = info.requestId;
    request->userInfo()["context"] = info.context;
    request->setCompletion({}, [delegate = info.delegate](HttpRequest& done) {
        if (!delegate) return;
        done.error() == HttpErrorNone ? delegate->requestDone(done) : delegate->requestWrong(done);
    });
    request->startAsynchronous();
}
