/*
 * Gathers flat pictures during a frame and turns them into world-space quads when asked to draw.
 * Add fills a list that WorldBounds and Draw read, and OnCreate has it emptied at the frame's end,
 * so a picture must be added again in each frame that shows it.
 */
#include "engine/graphics/DecalBatch.h"

#include "engine/base/Json.h"
#include "engine/graphics/DrawList.h"
#include "engine/world/Frame.h"
#include "engine/world/Transform.h"

namespace engine {

REGISTER(DecalBatch);

void DecalBatch::OnCreate() { Frame::OnEnd->Add(this, &DecalBatch::Clear); }

void DecalBatch::Add(Vector3 position, Vector2 size, int atlasIndex, Color32 color, Quaternion rotation) {
  m_Decals.push_back({position, rotation, size, atlasIndex, color});
}

Bounds DecalBatch::WorldBounds() const {
  if (m_Decals.empty()) return {GetTransform()->Position(), {}};
  Bounds bounds{m_Decals[0].position, {}};
  // Half the diagonal holds the picture in any rotation: a size of 6 by 8 reaches 5 each way.
  for (const Decal& decal : m_Decals) bounds.Include({decal.position, Vector3(Length(decal.size) / 2)});
  return bounds;
}

void DecalBatch::Draw(DrawList& list) {
  const Material* material = MaterialAt(0);
  if (!material || m_Decals.empty()) return;
  DrawVertex* corner = list.AddQuads({.material = material}, int(m_Decals.size()));
  Vector2 cell(1 / float(std::max(columns, 1)), 1 / float(std::max(rows, 1)));
  for (const Decal& decal : m_Decals) {
    Vector3 right = decal.rotation * Vector3(decal.size.x / 2, 0, 0),
            up = decal.rotation * Vector3(0, decal.size.y / 2, 0);
    int row = decal.index / std::max(columns, 1), column = decal.index % std::max(columns, 1);
    // Rows count downwards but v grows upwards. With 4 columns and 2 rows, index 5 is row 1,
    // column 1, from (0.25, 0) to (0.5, 0.5).
    Vector2 from(float(column) * cell.x, 1 - float(row + 1) * cell.y), to = from + cell;
    Color color = decal.color;
    corner[0] = {decal.position - right - up, from, {}, color};
    corner[1] = {decal.position - right + up, {from.x, to.y}, {}, color};
    corner[2] = {decal.position + right + up, to, {}, color};
    corner[3] = {decal.position + right - up, {to.x, from.y}, {}, color};
    corner += 4;
  }
}

}  // namespace engine
