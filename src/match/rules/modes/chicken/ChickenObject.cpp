/*
 * Lists each chicken in Container for as long as it lives, and keeps the former owner id when the
 * synced one changes.
 */
#include "match/rules/modes/chicken/ChickenObject.h"

#include "match/net/Hook.h"

namespace game {

REGISTER(ChickenObject);

void ChickenObject::OnCreate() {
  NetworkObject::OnCreate();
  Container->Add(this);
}

void ChickenObject::OnDestroying() {
  NetworkObject::OnDestroying();
  Container->Remove(this);
}

void ChickenObject::SetOwnerId(uint32_t id) {
  if (id == m_ownerId || Hook::AssignError()) return;
  // Must precede the assignment: going from 3 to 0 leaves 3 here.
  PrevOwnerId = m_ownerId;
  m_ownerId = id;
}

}  // namespace game
