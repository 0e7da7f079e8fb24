// A client whose cases may be several steps with commas between them; the last one's value counts.
#pragma once

#include "html/js/util/UtilClient.h"

class PeopleClient : public UtilClient {
  protected:
    void expect(const std::vector<Case>& cases) {
        for (const Case& one : cases) UtilClient::expect({{"(" + one.code + ")", one.value}});
    }
};
