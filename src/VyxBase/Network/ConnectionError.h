// A request that couldn't be started.
#pragma once

#include "VyxBase/Util/Exception.h"

namespace Network::Exception {

class ConnectionError : public ::Exception::Base {
public:
    using Base::Base;
};

} // namespace Network::Exception
