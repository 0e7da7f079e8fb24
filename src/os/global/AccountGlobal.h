// How the user is registered and logs in with the enterprise that the client is set to, as the register file
// keeps it: one encrypted page for each enterprise code.
#pragma once

#include <string>
#include <unordered_map>

#include "os/global/Register.h"
#include "os/xml/DomElement.h"
#include "platform/device/PropertyList.h"

class AccountGlobal {
  public:
    static AccountGlobal* getAccountGlobal();

    /// Reads the page of the present enterprise; without one the record is cleared.
    void initRegisterDom();
    /// Takes the page's elements into the record; missing ones leave it as it is.
    void loadRegister();
    /// Follows a change of the enterprise.
    const JRef<Register*>& getRegisterInfo();
    JRef<String*> getSessionId() const { return sessionId_; }

    /// Remembers how an app id was written, which is known elsewhere in lower case only.
    static void setOriginAppid(const JRef<String*>& appId);
    /// As a page or a person writes it, until the app's own spelling is known.
    static void suggestOriginAppid(const JRef<String*>& appId);
    static JRef<String*> getOriginAppid(const JRef<String*>& lowerCaseId);

    std::string getRegisterFilePath() const;
    /// Opens the register file; each installation has its own.
    static std::string registerKey();
    std::string getOSVersion() const;
    /// The full address of a download that the server names; addresses with a scheme stay.
    std::string getDownAddrWithInfoAddr(const std::string& info) const;

  private:
    AccountGlobal();

    JRef<Register*> register_ = new Register();
    JRef<DomElement*> page_;
    JRef<String*> sessionId_ = new String();
    PropertyList registerFile_;  // read once
    // Apps are listed before the settings are loaded, without which the record can't be read.
    static inline std::unordered_map<std::string, std::string> originAppIds_;
};
