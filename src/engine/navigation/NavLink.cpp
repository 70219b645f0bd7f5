/*
 * Ties two transforms to a link in the mesh. Update looks for ground at the ends once, lays the
 * link there, and afterwards only passes on whether it is open and which ways it leads.
 */
#include "engine/navigation/NavLink.h"

#include "engine/navigation/NavWorld.h"

namespace engine {

REGISTER(NavLink);

namespace {

constexpr float kReach = 0.5f;  // from an end to its ground

}  // namespace

void NavLink::OnCreate() { NavWorld::Current->Add(*this); }
void NavLink::OnDestroying() { NavWorld::Current->Remove(*this); }
void NavLink::OnEnabled() { m_AreEndsKnown = false; }

void NavLink::OnEachFrame() {
  if (followEnds) m_AreEndsKnown = false;
}

void NavLink::Update(NavMesh& mesh) {
  bool isOpen = IsActiveAndEnabled() && activated && start && end;
  if (isOpen && !m_AreEndsKnown) {
    m_AreEndsKnown = true;
    NavMesh::Place from = mesh.Nearest(start->Position(), kReach), to = mesh.Nearest(end->Position(), kReach);
    m_HasGround = from && to;
    if (m_HasGround) m_Number = mesh.LayLink(m_Number, from.point, to.point);
  }
  // A laid link keeps its number: losing an end closes it.
  if (m_Number >= 0) mesh.OpenLink(m_Number, isOpen && m_HasGround, bothWays);
}

}  // namespace engine
