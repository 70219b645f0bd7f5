/*
 * Writes and reads the replicated lists and variables of a behaviour. Both directions take the
 * lists first, then the variables, each in the order in which AddTo received them. Nothing on the
 * wire names a member, so both sides must declare the same ones in the same order. Unless the
 * state is full, masks of changed bits say which members follow.
 */
#include "net/NetworkBehaviour.h"

#include "net/Connection.h"
#include "net/NetworkClient.h"
#include "net/NetworkIdentity.h"
#include "net/NetworkServer.h"
#include "net/Reader.h"

namespace net {

REGISTER(NetworkBehaviour);

uint32_t NetworkBehaviour::NetId() const { return m_Identity ? m_Identity->netId : 0; }
bool NetworkBehaviour::IsLocalPlayer() const { return m_Identity && m_Identity->IsLocalPlayer(); }
bool NetworkBehaviour::HasAuthority() const { return m_Identity && m_Identity->HasAuthority(); }
bool NetworkBehaviour::CallsHooks() const { return !NetworkServer::IsActive(); }

void NetworkBehaviour::GuardHook(FunctionRef<void()> hook) {
  constexpr const char* kPlace = "the hook of a replicated value";
  if (Connection* host = NetworkClient::Connection())
    host->GuardReading(kPlace, hook);
  else
    Guard(kPlace, hook);
}

uint64_t NetworkBehaviour::AddTo(std::vector<Entry>& entries, const Entry& entry) {
  // Each entry has one bit in a 64-bit mask: the third gets 1 << 2 = 4.
  if (entries.size() == 64) throw InvalidOperation("A behaviour has 64 replicated variables, or lists, at most.");
  entries.push_back(entry);
  return uint64_t(1) << (entries.size() - 1);
}

void NetworkBehaviour::WriteState(Writer& writer, bool full) const {
  if (!full && !m_Lists.empty()) writer.WritePacked(m_ChangedLists);
  for (size_t i = 0; i < m_Lists.size(); ++i)
    if (full || m_ChangedLists >> i & 1) m_Lists[i].write(m_Lists[i].member, writer);

  // Null stands for no class yet, so the first variable brings a mask, too. With classes A, A, B
  // the mask goes out before the first and the third.
  const std::type_info* level = nullptr;
  for (size_t i = 0; i < m_Variables.size(); ++i) {
    const Entry& variable = m_Variables[i];
    // Each class writes the mask anew before its own variables.
    if (!full && variable.level != std::exchange(level, variable.level)) writer.WritePacked(m_ChangedVariables);
    if (full || m_ChangedVariables >> i & 1) variable.write(variable.member, writer);
  }
}

void NetworkBehaviour::ReadState(Reader& reader, bool full) {
  // Without lists no mask was written, so none may be read here.
  uint64_t changed = full || m_Lists.empty() ? UINT64_MAX : reader.ReadPacked();
  for (size_t i = 0; i < m_Lists.size(); ++i)
    if (changed >> i & 1) m_Lists[i].read(m_Lists[i].member, reader);

  // The bits of the lists must not choose variables. A full state brings no mask and keeps all
  // bits set.
  changed = UINT64_MAX;
  const std::type_info* level = nullptr;
  for (size_t i = 0; i < m_Variables.size(); ++i) {
    const Entry& variable = m_Variables[i];
    if (!full && variable.level != std::exchange(level, variable.level)) changed = reader.ReadPacked();
    if (changed >> i & 1) variable.read(variable.member, reader);
  }
}

}  // namespace net
