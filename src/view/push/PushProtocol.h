// What the client and the push service say to each other: addresses, headers, bodies and answers. Nothing
// here sends or stores.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "os/base/LinkerHashMap.h"
#include "os/db/PnsPushMsgInfo.h"
#include "os/xml/DomElement.h"

class OaSetInfo;

namespace PushProtocol {

/// The address of the push service up to "/services/"; empty while its host isn't known.
std::string getAbosultURL(const OaSetInfo& server);
/// Makes this address the push service's. False, and nothing changed, when it names no host.
bool takeServiceUrl(const JRef<String*>& url, OaSetInfo& server);
/// Who the device is.
void setStandardHead(LinkerHashMap& headers);

/// The tokens are maps of type and token; of the n-th map the n-th pair counts.
std::string registerBody(const JRef<String*>& pushType, const ArrayList& tokens);
/// Either may be missing. Without channels it ends the subscription.
std::string subscribeBody(const ArrayList* channels, const HashMap* parameters);

/// The text of the first child of that name without blanks around it; empty without one.
JRef<String*> childText(const DomElement& parent, const char* name);
/// Fills the map anew: ChannelInfos by their ids.
void parseChannelsXml(const DomElement& root, HashMap& channels);

/// One "push" element of a list.
struct Entry {
    JRef<PnsPushMsgInfo*> message = new PnsPushMsgInfo();
    bool isComplete = false;  // it says whether it has an attachment; others only move the position

    bool deletes() const { return message->operator_->equals("delete"); }
    bool replaces() const { return message->operator_->equals("update"); }
};
std::vector<Entry> parseList(const DomElement& root);

}  // namespace PushProtocol
