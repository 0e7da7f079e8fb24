// The first steps with the client, in a few words.
#pragma once

#include "Classes/common/ClientViewController.h"

class HelpViewController : public ClientViewController {
  public:
    void viewDidLoad() override;
};
