#pragma once

#include "engine/base/Log.h"
#include "foundation/core/Prefabs.h"

namespace engine {
class ParticleSystem;
class Renderer;
class VideoClip;
}  // namespace engine

namespace game {

struct ResourcePath {
  DESCRIBED(ResourcePath)
  FIELD(resourcePath, Text);
};

// Something from the content folder that is loaded when it is first needed.
//   FIELD(winEffect, ParticleSystemResource);      if (winEffect.IsSet()) Clone(winEffect.Value());
template <class T>
class ResourceReference : public ResourcePath {
 public:
  bool IsSet() const { return !resourcePath.IsEmpty(); }

  Ref<T> Value() {
    if (m_Value || !IsSet()) return m_Value;
    if constexpr (std::is_base_of_v<Asset, T>) {  // without a film it goes on
      m_Value = Resources::Load<T>(resourcePath);
      if (!m_Value) Log::Error("Resource path is not found: " + resourcePath);
    } else {
      m_Value = Prefabs::Need<T>(resourcePath);
    }
    return m_Value;
  }
  void Unload() {
    if constexpr (std::is_base_of_v<Asset, T>) Resources::Unload(m_Value);
    m_Value = nullptr;
  }

 private:
  Ref<T> m_Value;
};

using GameObjectResource = ResourceReference<Object>;
using ParticleSystemResource = ResourceReference<ParticleSystem>;
using RendererResource = ResourceReference<Renderer>;
using VideoClipResource = ResourceReference<VideoClip>;

}  // namespace game
