// What there is to know about each type of request: a row each. A new one needs its number (HttpRequestType),
// a row here and the functions that the row names.
#pragma once

#include "conn/request/HttpReqInfo.h"

class HttpReqEvent;

/// What an answer turns out to be. A type's row names those that it can have; any other is its failure, told
/// as one and never shown.
enum AnswerKind {
    AnswerNothing = 1,
    AnswerFault = 2,  // a fault document, which is shown unless the type reads it itself
    AnswerXml = 4,    // any other readable XML
    AnswerPage = 8,   // markup to be shown
    AnswerPicture = 16,
    AnswerFile = 32,
    AnswerJson = 64,
    AnswerText = 128,  // none of these, such as the login page of a hotel's network
    AnyAnswer = 255,
    AnyButFault = AnyAnswer & ~AnswerFault,
    AnyOwnWords = AnyButFault & ~AnswerPage  // in which a server says that it has taken something
};

enum class ServerOfRequest {
    Announced,  // the platform server when the own one has announced it
    Own,
    Preview,  // as the first, at the address of its previews
    Store     // the announced one also when it is used for nothing else
};

struct RequestRow {
    const char* command = "";  // the header "cmd"
    /// Fills headers and body; none: there is nothing to add.
    void (HttpReqInfo::*build)() = nullptr;
    int answers = AnyButFault;
    const char* root = "";  // of the XML: by this it is known also when it is called "text/html"
    /// Hands an answer on; false when it is of no use after all.
    bool (HttpReqInfo::*read)() = nullptr;
    /// Tells whoever waits that nothing came of the request; true when the user need hear no more.
    bool (HttpReqInfo::*fail)(const RequestOutcome&) = nullptr;
    const char* failure = "http.readurlfail";  // what couldn't be done, for the user
    ServerOfRequest server = ServerOfRequest::Announced;
    bool (*isInBackground)(const HttpReqEvent&) = nullptr;  // none: as the event says
    bool isHousekeeping = false;  // not the request with which a run of the client really begins

    /// Of a type that is never sent: a row that does nothing.
    static const RequestRow& of(int requestType);
};
