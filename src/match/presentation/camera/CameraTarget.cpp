#include "match/presentation/camera/CameraTarget.h"

#include "match/presentation/camera/CameraTargetManager.h"

namespace game {

REGISTER(CameraTarget);

void CameraTarget::OnFirstFrame() {
  if (CameraTargetManager::HasInstanceCheck())
    CameraTargetManager::Inst()->Group()->Add(GetTransform(), weight, radius);
  else
    Destroy(Ref<Component>(this));
}

void CameraTarget::OnDestroying() {
  if (!CameraTargetManager::HasInstance) return;
  if (Ref<TargetGroup> group = CameraTargetManager::Inst()->Group()) group->Remove(GetTransform());
}

}  // namespace game
