// Submitted forms: their bodies, with whole files in them, and uploads that go on where they stopped. What a
// resumable form sends is kept in a file named after its content until the server has taken all of it.
#include "conn/Faults.h"
#include "conn/RequestOwners.h"
#include "conn/request/BodyFields.h"
#include "conn/request/HttpReqInfo.h"
#include "conn/request/UploadFile.h"
#include "event/Alerts.h"
#include "os/global/Global.h"
#include "os/utils/Encodings.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/xml/DomParser.h"
#include "platform/device/NSFileManager.h"
#include "platform/loop/NSThread.h"
#include "platform/loop/RunLoop.h"

namespace {

std::string uploadId(SubmittingForm& form) {
    return Utils::md5(form.getValueForCheckFromUploadState())->toString()->str();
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
            const NSData file = NSFileManager::readFile(Utils::allowedPath(value->toString()->str()));
            value = new ByteStream(file.bytes(), 0, int(file.length()));
        }
        BodyFields::append(*body, key, value);
    }
}

void HttpReqInfo::processFormSubmitRequest() {
    nameApp();
    postAsForm = true;
    auto* form = dynamic_cast<SubmittingForm*>(formView.get());
    const bool isResumable = form && form->getIsWithFromUploadState() == 1;
    bool hasFile = isResumable;
    for (int i = 0; !hasFile && i < formFields->size(); ++i)
        hasFile = BodyFields::isFile(BodyFields::escapedKey(formFields->keyAt(i)));
    if (!hasFile) {
        processFormSubmitNormalData();
        processFormSubmitSpecialData();
        return;
    }

    upload = std::make_shared<UploadFile>(isResumable ? uploadId(*form) : "form_" + std::to_string(requestId),
                                          isResumable);
    for (int i = 0; i < formHeaders->size(); ++i)
        upload->addEntry(BodyFields::escapedKey(formHeaders->keyAt(i)), formHeaders->valueAt(i), false);
    for (int i = 0; i < formFields->size(); ++i) {
        const std::string key = BodyFields::escapedKey(formFields->keyAt(i));
        upload->addEntry(key, formFields->valueAt(i), BodyFields::isFile(key));
    }
    if (isResumable) {
        headers->put("formsubmitid", uploadId(*form).c_str());
        sentBefore = form->getSentLength();
    }
}

/// Writes the form's body on a thread of its own; `done` follows on the main thread.
void HttpReqInfo::prepareUpload(std::function<void()> done) {
    const char* key = scrambled ? Global::getGlobal()->getSecretKey() : nullptr;
    const std::string keyText = key ? std::string(key, 1024) : std::string();
    const auto received = std::make_shared<long>(sentBefore);
    const auto path = std::make_shared<std::string>();
    NSThread::detachNewThread([file = upload, keyText, received, path, self = JRef<HttpReqInfo*>(this),
                               done = std::move(done)]() mutable {
        if (file->write()) {
            // What the server has under the name of a new file is the beginning of an older one.
            if (file->isNew() || *received < 0 || *received >= file->size()) *received = 0;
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
    std::string id;
    if (auto* form = dynamic_cast<SubmittingForm*>(formView.get())) {
        id = uploadId(*form);
        background = form->getHideProcess();
    }
    nameApp();
    headers->put("formsubmitid", id.c_str());
}

// ---- Answers

/// The form may have been sent again meanwhile, with other values.
SubmittingForm* HttpReqInfo::formThatAsked() const {
    auto* form = dynamic_cast<SubmittingForm*>(formView.get());
    const JRef<ByteStream*> asked = headers->get("formsubmitid");
    return form && asked && asked->toString()->str() == uploadId(*form) ? form : nullptr;
}

bool HttpReqInfo::processFormSubmitStateResponse() {
    const JRef<DomElement*> root = DomParser::parseXmlText(responseText->toString());
    const JRef<DomElement*> received = root ? root->selectChildNode("receivedlength") : nullptr;
    if (SubmittingForm* form = formThatAsked())
        form->processSubmitWithSubmitState(received ? received->getText()->trim()->parseToLong(0) : 0);
    return true;
}

/// Without the server's word the form sends everything.
bool HttpReqInfo::processFormSubmitStateFailure(const RequestOutcome& outcome) {
    if (outcome.how == RequestOutcome::Interrupted || outcome.how == RequestOutcome::Dropped)
        return processFormCallBack();
    if (SubmittingForm* form = formThatAsked()) form->processSubmitWithSubmitState(0);
    return true;
}

bool HttpReqInfo::processFormSubmitResponse() {
    // The server has all of it, whether or not the form is still there to hear of it.
    if (statusCode == 200 && upload) upload->remove();
    if (processFormCallBack()) return true;
    if (statusCode != 200 || responseData.length() > 0) return processUrlResponse();
    // Who hears only that no page came sends everything once more.
    Utils::showAlertTexts(AlertPlain, "common.tip", "connection.sent");
    return true;
}

bool HttpReqInfo::processFormSubmitFailure(const RequestOutcome&) {
    return processFormCallBack();
}

/// Calls the function that the form's page gave for this outcome; false without one.
bool HttpReqInfo::processFormCallBack() {
    auto* form = dynamic_cast<SubmittingForm*>(std::exchange(formView, nullptr).get());
    if (!form) return false;
    const JRef<ByteStream*> answer = new ByteStream(responseData.bytes(), 0, int(responseData.length()));
    // A refusal may come with a success of the network: the page must not take it for one.
    const bool isRefused = statusCode == 200 && Fault(answer->toString()).found;
    return form->callResultFunction(isRefused ? 500 : statusCode, answer);
}
