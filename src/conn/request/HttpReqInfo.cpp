#include "conn/request/HttpReqInfo.h"

#include "conn/ConnectDelegate.h"
#include "conn/request/RequestTable.h"
#include "event/SubmitFormEvent.h"
#include "os/global/Global.h"
#include "os/global/Origin.h"

HttpReqInfo::HttpReqInfo() {
    appId = new String();
    server = Global::getGlobal()->getOaSetInfo();
}

bool HttpReqInfo::isForServerInForce() const {
    return server == Global::getGlobal()->getOaSetInfo();
}

bool HttpReqInfo::isForUserInForce() const {
    return user == Origin::inForce();
}

HttpReqInfo::~HttpReqInfo() = default;

void HttpReqInfo::processHttpRequest() {
    const RequestRow& row = RequestRow::of(requestType);
    headers->put("cmd", row.command);
    if (pushIdentifier > 0) headers->put("pushidentifier", std::to_string(pushIdentifier).c_str());
    if (!isEmpty(channelId)) headers->put("channelid", channelId->c_str());
    if (row.build) (this->*row.build)();
}

JRef<String*> HttpReqInfo::getAppUrl() const {
    return newString(server->ip_->str() + "_" + std::to_string(server->port_) + "_" + cText(appId) + "_" +
                     cText(tagText));
}

void HttpReqInfo::processDownloadCache() {
    ConnectDelegate::current()->processDownloadCache(this);
}

void HttpReqInfo::setTransactionInfo(const JRef<HttpResponseProgressInfo*>& progress,
                                     const JRef<String*>& address) {
    ConnectDelegate::current()->setTransactionInfo(this, progress, address);
}
