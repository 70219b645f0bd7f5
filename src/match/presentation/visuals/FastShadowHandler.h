#pragma once

#include "engine/base/Registry.h"
#include "engine/graphics/DecalBatch.h"
#include "foundation/core/MonoSingleton.h"
#include "match/presentation/visuals/DecalShadowSettings.h"

namespace game {

class FastShadowProjector;

// Casts the rays of all blob shadows and draws those in view as one mesh.
class FastShadowHandler : public MonoSingleton<FastShadowHandler> {
  DESCRIBED(FastShadowHandler, MonoSingleton<FastShadowHandler>)

 public:
  void Add(FastShadowProjector* projector);
  void Remove(FastShadowProjector* projector) { projectors.Remove(projector); }
  DecalShadowSettings GetSettings(ShadowType type) const;
  DecalBatch& Renderer();

  void OnCreate() override;
  void OnLateFrame() override;

 private:
  FIELD(updatesPerSecond, int) = 30;  // of the rays, in real time
  FIELD(settings, List<DecalShadowSettings>);

  Ref<DecalBatch> shadowRenderer;
  Registry<FastShadowProjector> projectors;
  double lastUpdateTime = -1;  // real time
};

}  // namespace game
