/*
 * Shifts a target by an offset and back.
 */
#include "devtools/editor/PeculiarLightmapBaker.h"

namespace game::Kesh::EditorTools {

REGISTER(PeculiarLightmapBaker);
REGISTER(PeculiarLightmapBaker::MoveTargetOnBake);
REGISTER(PeculiarLightmapBaker::DublicateOnBake);

void PeculiarLightmapBaker::MoveTargetOnBake::Apply() const { target->SetPosition(target->Position() + deltaPosition); }

// Subtracts from the present position, so it must follow exactly one Apply: 5 becomes 7, then 5
// again.
void PeculiarLightmapBaker::MoveTargetOnBake::Revert() const {
  target->SetPosition(target->Position() - deltaPosition);
}

}  // namespace game::Kesh::EditorTools
