#include "net/Transport.h"

namespace net {

REGISTER(Transport);

}  // namespace net
