/*
 * Adds its object to the camera's target group on the first frame, or removes itself where no
 * manager exists.
 */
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

}  // namespace game
