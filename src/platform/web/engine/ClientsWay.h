// Has web pages go the way of the client's own requests: through the proxy that the environment names, with
// its login, and to servers that only the authorities of the machine or the deployment vouch for.
#pragma once

#include <QAuthenticator>
#include <QUrl>
#include <string>

class QWebEngineCertificateError;

namespace ClientsWay {

/// Before the engine starts: left alone it takes the desktop's settings, and the environment only without
/// any.
void nameProxy();
/// None when the environment names none.
QAuthenticator proxyLogin(const QUrl& address);
/// The engine has authorities of its own, and asks neither those that were added to the system's nor the
/// file's.
bool isVouchedFor(const QWebEngineCertificateError& error, const std::string& authorityFile);

}  // namespace ClientsWay
