/*
 * Gives the network roles, with names registered beside the values.
 */
#pragma once

#include "engine/base/Names.h"

namespace net {

enum class PeerType { None, Client, Server, Host };
ENUM_NAMES(PeerType, None, Client, Server, Host)

}  // namespace net
