#pragma once

#include "engine/canvas/Canvas.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Material.h"
#include "engine/input/Input.h"
#include "foundation/core/MonoSingleton.h"

namespace game {

class ShowcaseRagdollVisualizer;
class SpriteContainer;
class UIAutonomeButton;

// A stage in place of the menu, where a few heroes wait in the dark until one of them is picked.
//   PickHeroScene::Create({"h_panda", "h_penguin"}, {this, &Guide::OnPicked});
class PickHeroScene : public MonoSingleton<PickHeroScene> {
  DESCRIBED(PickHeroScene, MonoSingleton<PickHeroScene>)

 public:
  FIELD(visualizers, List<Ref<ShowcaseRagdollVisualizer>>);
  FIELD(buttons, List<Ref<UIAutonomeButton>>);  // one for each; a HeroVisualizer beside it tells who he is
  FIELD(pickButton, Ref<UIAutonomeButton>);
  FIELD(infoButton, Ref<UIAutonomeButton>);
  FIELD(invitation, Ref<UiRect>);       // until somebody is chosen
  FIELD(stills, Ref<SpriteContainer>);  // for powers without a film
  Event<Text> onFinishedCallback;

  static void Create(const List<Text>& heroIds, const Callback<Text>& callback);  // as many as it has stands

  const Ref<engine::Camera>& Camera() const { return m_Camera; }
  const Ref<engine::Canvas>& Canvas() const { return m_Canvas; }
  void Activate(int index);  // -1: nobody
  void SetVisibility(bool visible);
  void Pick();
  void ShowInfo();

  void OnEachFrame() override;

 private:
  struct Paint {
    int stand;
    Ref<Material> material;
    Color color;  // its own
  };

  void Init();
  void OnKey(Key key, bool isDown);
  void Offer(const List<Text>& ids);

  Ref<engine::Camera> m_Camera;
  Ref<engine::Canvas> m_Canvas;
  List<Text> heroIds;
  std::vector<Paint> materials;
  int activeIndex = -1;
};

}  // namespace game
