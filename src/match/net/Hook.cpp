/*
 * Decides whether a replicated value may be set here: a host may, as may a process without an
 * active client, while a mere client needs the flag that AllowClient raises.
 */
#include "match/net/Hook.h"

#include "net/Log.h"
#include "net/NetworkClient.h"
#include "net/NetworkServer.h"

namespace game {

bool Hook::AssignError() {
  if (net::NetworkServer::IsActive() || !net::NetworkClient::IsActive() || *ClientAssignAllowed) return false;
  net::Log::Error("[SyncVar] Can values can be assigned only on Server Side");
  return true;
}

bool Hook::AllowClient() {
  if (net::NetworkServer::IsActive()) return false;
  return *ClientAssignAllowed = true;
}

void Hook::DisallowClient() { *ClientAssignAllowed = false; }

}  // namespace game
