/*
 * Draws the recent path of one target as a line with a coloured mark at each point. In each late
 * frame it compares the target's place with the newest mark; after a move, the oldest mark is used
 * again as the newest, and the line is laid through the marks.
 */
#include "match/net/sync/NetTransformTrail.h"

#include "engine/graphics/LineRenderer.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/world/Object.h"
#include "engine/world/Resources.h"
#include "match/net/sync/NetworkTransform.h"

namespace game {

REGISTER(NetTransformTrail);

void NetTransformTrail::OnLateFrame() {
  if (!netTransform || procIndex >= int(netTransform->Processors.size())) return;
  const TransformSynchProcessor& processor = netTransform->Processors[size_t(procIndex)];
  Vector3 place = processor.Settings()->target->Position();
  Ref<LineRenderer> line = Get<LineRenderer>();
  // New marks all lie at the present place, so the distance test below then ends the call.
  if (line->PointCount() != int(m_Marks.size())) MakeMarks(line->PointCount(), place);
  if (m_Marks.empty() || Distance(place, m_Marks[0]->GetTransform()->Position()) <= 0.01f) return;

  // Brings the last mark to the front: 0, 1, 2 becomes 2, 0, 1.
  std::rotate(m_Marks.begin(), m_Marks.end() - 1, m_Marks.end());
  m_Marks[0]->GetTransform()->SetPosition(place);
  // The order must match the values of LastSynchState, which is the index.
  const Ref<Material> materials[] = {onDefault, onInterpolate, onExtrapolate, onTeleport};
  m_Marks[0]->SetMaterials({materials[int(processor.LastSynchState)]});
  for (int i = 0; i < line->PointCount(); ++i) line->SetPoint(i, m_Marks[size_t(i)]->GetTransform()->Position());
}

void NetTransformTrail::MakeMarks(int count, Vector3 place) {
  OnDestroying();
  for (int i = 0; i < count; ++i) {
    auto* mark = NewObject("Mark")->AddComponent<MeshRenderer>();
    mark->mesh = Resources::Load<Mesh>("Meshes/Sphere");
    mark->GetTransform()->SetPosition(place);
    mark->GetTransform()->SetLocalScale(Vector3(sphereSize));
    m_Marks.push_back(mark);
  }
}

void NetTransformTrail::OnDestroying() {
  for (const Ref<MeshRenderer>& mark : m_Marks)
    if (mark) Destroy(Ref(mark->GetObject()));
  m_Marks.clear();
}

}  // namespace game
