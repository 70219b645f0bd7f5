/*
 * Clones a rig's bones below a root, one by one in the order of HeroRig::All, giving each copy its
 * bone's name, local position and local rotation.
 */
#include "match/presentation/BareBones.h"

#include "engine/world/Object.h"

namespace game {

void CopyBareBones(const HeroRig& rig, Transform* root) {
  std::array<Transform*, HeroRig::kBoneCount> copies;
  for (size_t i = 0; i < copies.size(); ++i) {
    const Transform& bone = *rig.All[i];
    // The parent is sought among the bones already copied, so in All a parent must come before its
    // children; a bone whose parent isn't found there hangs on the root.
    Transform* parent = root;
    for (size_t above = 0; above < i; ++above)
      if (rig.All[above] == bone.Parent()) parent = copies[above];
    copies[i] = NewObject(HeroRig::kNames[i], parent)->GetTransform();
    copies[i]->SetLocalPosition(bone.LocalPosition());
    copies[i]->SetLocalRotation(bone.LocalRotation());
  }
}

}  // namespace game
