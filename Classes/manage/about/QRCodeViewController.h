// Passes the client on to others: its download address as a code to scan, or in a text message.
#pragma once

#include "Classes/common/ClientViewController.h"

class QRCodeViewController : public ClientViewController {
  public:
    void viewDidLoad() override;

  private:
    static void sendMessage();
};
