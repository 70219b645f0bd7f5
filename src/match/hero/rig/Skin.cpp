#include "match/hero/rig/Skin.h"

namespace game {

REGISTER(Skin);

void Skin::Spawn(SkinTarget*, const List<Text>&) {}

}  // namespace game
