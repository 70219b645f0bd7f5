#pragma once

#include <string>

namespace net {

// Where a connection leads, as one of its sides sees it: "192.168.1.20:7000". Empty where there is none.
struct TcpLine {
  std::string near, far;  // the own end, and the other one
  std::string dialled;    // how this side called the other one
};

}  // namespace net
