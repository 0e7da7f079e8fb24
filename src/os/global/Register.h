// One registration of a user with an enterprise.
#pragma once

#include "os/base/String.h"

class Register : public Object {
  public:
    JRef<String*> ec = new String();  // enterprise code
    int registeredstatus = -1;
    JRef<String*> secretkey = new String();
    JRef<String*> account = new String();
    JRef<String*> password = new String();
    JRef<String*> name = new String();
    JRef<String*> phone = new String();
    JRef<String*> email = new String();
    JRef<String*> description = new String();
    bool isallowrememberpasswd = true;
    bool isrememberpasswd = false;
    bool isautologin = false;
    // Whether the user's entry has to be checked.
    bool checksName = false;
    bool checksPhone = false;
    bool checksEmail = false;
    bool checksDescription = false;

    /// All but what has to be checked is as new.
    void clear();
};
