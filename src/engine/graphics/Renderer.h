#pragma once

#include "engine/base/Bounds.h"
#include "engine/graphics/Material.h"
#include "engine/world/Component.h"

namespace engine {

class DrawList;

// Something that cameras see.
class Renderer : public Component {
  DESCRIBED(Renderer, Component)

 public:
  ~Renderer() override;

  const List<Ref<Material>>& Materials() const;  // what its slots hold
  void SetMaterials(List<Ref<Material>> value);
  // From the first call on the slot holds a copy of this renderer's own, of the same name. It lives as long as the
  // renderer, also while another material stands in its slot.
  Material& OwnMaterial(int slot = 0);

  FIELD(order, int) = 0;  // among what is see-through, later ones draw over earlier ones

  virtual Bounds WorldBounds() const = 0;
  virtual void Draw(DrawList& list) = 0;  // adds what the list's view shows of it

  // Whoever draws it at a place of its own, as a canvas does with particles, takes it away from the cameras.
  bool isHosted = false;
  bool isDrawn = true;  // else it is there, unseen: particles play on

  void OnEnabled() override;  // whoever overrides these two calls them, too
  void OnDisabled() override;

 protected:
  virtual Ref<Material> DefaultMaterial() const { return {}; }  // while content names none
  static Ref<Material> Usual(const char* path);
  const Material* MaterialAt(int slot) const;
  static Bounds Moved(const Bounds& bounds, const Transform& transform);

 private:
  friend class Painter;
  FIELD(materials, List<Ref<Material>>);  // shared ones only: copies of this renderer start with them
  mutable List<Ref<Material>> m_Slots;
  struct Own {
    std::unique_ptr<Material> material;
    Ref<Material> source;
  };
  std::vector<Own> m_Own;
  int m_Place = -1;  // among all that are enabled
};

}  // namespace engine
