/*
 * Answers two of the commands: SayForAll hands its text to RpcSay, and Leave traces before it
 * disconnects.
 */
#include "Fighter.h"

#include "engine/world/Object.h"
#include "net/Connection.h"
#include "net/NetworkIdentity.h"

namespace net {

REGISTER(Fighter);

void Fighter::SayForAll(Text text) { RpcSay(text); }

void Fighter::Leave() {
  Tell("leave");
  Identity()->connectionToClient->Disconnect(EndReason::Expelled);
}

}  // namespace net
