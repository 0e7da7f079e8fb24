// Submitted forms: their bodies, with whole files in them, and uploads that go on where they stopped. What a
// resumable form sends is kept in a file named after its content until the server has taken all of it.
#include "conn/Faults.h"
#include "conn/JsonRefusal.h"
#include "conn/LoginPage.h"
#include "conn/RequestOwners.h"
#include "conn/request/BodyFields.h"
#include "conn/request/HttpReqInfo.h"
#include "conn/request/UploadFile.h"
#include "event/Alerts.h"
#include "event/EventManager.h"
#include "event/SubmitFormEvent.h"
#include "os/base/Logger.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/json/JsonObject.h"
#include "os/net/Network.h"
#include "os/utils/Encodings.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/xml/DomParser.h"
#include "platform/device/NSFileManager.h"
#include "platform/loop/NSThread.h"
#include "platform/loop/RunLoop.h"

namespace {

constexpr int NoNetwork = 403;

/// By this name an upload is known again. It stands for everything that is sent but the bytes of the files.
std::string uploadId(const LinkerHashMap& headers, const LinkerHashMap& fields) {
    std::string text;
    for (const LinkerHashMap* map : {&headers, &fields}) {
        for (int i = 0; i < map->size(); ++i) {
            const std::string key = BodyFields::escapedKey(map->keyAt(i));
            text += key;
            if (map == &headers || !BodyFields::isFile(key)) text += ":" + map->valueAt(i)->toString()->str();
        }
    }
    return Utils::md5(newString(text))->toString()->str();
}

}  // namespace

void HttpReqInfo::processFormSubmitNormalData() {
    for (int i = 0; i < formHeaders->size(); ++i)
        BodyFields::append(*body, BodyFields::escapedKey(formHeaders->keyAt(i)), formHeaders->valueAt(i));
}

void HttpReqInfo::processFormSubmitSpecialData() {
    for (int i = 0; i < formFields->size(); ++i) {
        const std::string key = BodyFields::escapedKey(formFields->keyAt(i));
        JRef<ByteStream*> value = formFields->valueAt(i);
        if (BodyFields::isFile(key)) {
            const auto* sent = dynamic_cast<const SentFile*>(value.get());
            const NSData file = NSFileManager::readFile(sent ? sent->readablePath()
                                                             : Utils::allowedPath(value->toString()->str()));
            value = new ByteStream(file.bytes(), 0, int(file.length()));
        }
        BodyFields::append(*body, key, value);
    }
}

bool HttpReqInfo::hasFile(const LinkerHashMap& fields) {
    for (int i = 0; i < fields.size(); ++i)
        if (BodyFields::isFile(BodyFields::escapedKey(fields.keyAt(i))) && fields.valueAt(i)->getLength() > 0)
            return true;
    return false;
}

void HttpReqInfo::processFormSubmitRequest() {
    nameApp();
    targetUrl = formHeaders->get("url");
    postAsForm = true;
    if (!hasFile(*formFields)) {
        processFormSubmitNormalData();
        processFormSubmitSpecialData();
        return;
    }

    const std::string id = uploadId(*formHeaders, *formFields);
    // Another file may have the name and the size of one that is still on its way, or has just been stopped.
    const bool isUnderWay = UploadFile::isNeeded(UploadFile::pathOf(id));
    // What an alert asks for is sent at once or not at all.
    const bool isResumable = hadCaller && !isUnderWay;
    upload =
        std::make_shared<UploadFile>(isResumable ? id : "form_" + std::to_string(requestId), isResumable);
    for (int i = 0; i < formHeaders->size(); ++i)
        upload->addEntry(BodyFields::escapedKey(formHeaders->keyAt(i)), formHeaders->valueAt(i), false);
    for (int i = 0; i < formFields->size(); ++i) {
        const std::string key = BodyFields::escapedKey(formFields->keyAt(i));
        upload->addEntry(key, formFields->valueAt(i), BodyFields::isFile(key));
    }
    if (isResumable) headers->put("formsubmitid", id.c_str());
}

/// Writes the form's body on a thread of its own; `done` follows on the main thread.
void HttpReqInfo::prepareUpload(std::function<void()> done) {
    const char* key = scrambled ? Global::getGlobal()->getSecretKey() : nullptr;
    const std::string keyText = key ? std::string(key, 1024) : std::string();
    const auto received = std::make_shared<long>(sentBefore);
    const auto path = std::make_shared<std::string>();
    NSThread::detachNewThread([file = upload, keyText, received, path, self = JRef<HttpReqInfo*>(this),
                               done = std::move(done)]() mutable {
        if (file->write() && (!file->isNew() || *received == 0 || file->distrustServer())) {
            if (!file->isServerTrusted() || *received < 0 || *received >= file->size()) *received = 0;
            *path = file->from(*received, keyText);
        }
        RunLoop::main().post([file, received, path, self = std::move(self), done = std::move(done)] {
            self->uploadPath = new ByteStream(path->c_str());
            self->sentBefore = *received;
            if (self->headers->get("formsubmitid"))
                self->headers->put("Content-Range",
                                   ("bytes " + std::to_string(*received) + "-" +
                                    std::to_string(file->size() - 1) + "/" + std::to_string(file->size()))
                                       .c_str());
            done();
        });
    });
}

void HttpReqInfo::processFormSubmitStateRequest() {
    nameApp();
    headers->put("formsubmitid", uploadId(*formHeaders, *formFields).c_str());
}

// ---- Answers

/// The form follows the question how much of it the server has.
void HttpReqInfo::submitFrom(long received) {
    auto* form = new HttpReqEvent();
    form->backgroundSubmit = background;
    form->takeFields(*this);
    form->requestType = RequestFormSubmit;
    form->sentBefore = received;
    EventManager::getInstance()->postEvent(ModuleConnect, form);
}

bool HttpReqInfo::processFormSubmitStateResponse() {
    const JRef<DomElement*> root = DomParser::parseXmlText(responseText->toString());
    const JRef<DomElement*> received = root ? root->selectChildNode("receivedlength") : nullptr;
    submitFrom(received ? received->getText()->trim()->parseToLong(0) : 0);
    return true;
}

/// Without the server's word the form sends everything.
bool HttpReqInfo::processFormSubmitStateFailure(const RequestOutcome& outcome) {
    if (outcome.how == RequestOutcome::Interrupted || outcome.how == RequestOutcome::Dropped)
        return processFormCallBack();
    submitFrom(0);
    return true;
}

bool HttpReqInfo::processFormSubmitResponse() {
    // A page that waits for a success would drop what is typed in it.
    const auto* form = dynamic_cast<SubmittingForm*>(keptCaller.get());
    if (statusCode == 200 && form && isWholeLoginPage(responseData.view()) && form->mistakesLoginPages())
        return false;
    // The server has all of it, whether or not its page is still there to hear of it.
    if (statusCode == 200 && upload) upload->remove();
    if (processFormCallBack()) return true;
    if ((statusCode != 200 || responseData.length() > 0) && processUrlResponse()) return true;
    if (statusCode != 200 || Fault(responseText->toString()).found) return false;
    if (JsonObject reply; reply.parse(responseText->toString()) && refusalIn(reply) != 0) {
        const JRef<String*> words = reasonIn(reply);
        if (background || isEmpty(words)) return false;
        tellWhereAsked([words] { Utils::showAlert(AlertPlain, ResMng::getResVal("common.tip"), words); });
        return true;
    }
    if (responseData.length() > 0)
        KEST_LOG(LogWarn,
                 "A form's answer is no page but \"%s\": for a file give the form urltype=\"download\"",
                 contentType.c_str());
    // Who hears only that no page came sends everything once more.
    if (!background)
        tellWhereAsked([] { Utils::showAlertTexts(AlertPlain, "common.tip", "connection.sent"); });
    return true;
}

bool HttpReqInfo::processFormSubmitFailure(const RequestOutcome& outcome) {
    // The page may keep the form until there is a network again.
    if (outcome.how == RequestOutcome::Failed && !foundNoRoom &&
        Utils::getConnectionType() == ConnectionNone) {
        statusCode = NoNetwork;
        responseData = NSData();
    }
    return processFormCallBack();
}

/// Calls the function that the form's page gave for this outcome; false when the client has to show it.
bool HttpReqInfo::processFormCallBack() {
    underWay = nullptr;  // the function may send the form again
    const JRef<Object*> caller = std::exchange(keptCaller, nullptr);
    auto* form = dynamic_cast<SubmittingForm*>(caller.get());
    if (!form) return false;
    const JRef<ByteStream*> answer = new ByteStream(responseData.bytes(), 0, int(responseData.length()));
    // A refusal may come with a success of the network: the page must not take it for one.
    const bool isRefused = statusCode == 200 && Fault(answer->toString()).found;
    const int status = isRefused ? 500 : statusCode;
    return isHeard(form->callResultFunction(status, answer, contentType.toString()->str()), status == 200);
}
