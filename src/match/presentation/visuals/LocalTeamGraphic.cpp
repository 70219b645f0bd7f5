/*
 * Puts the variant picked by LocalTeamSwap onto the component that shows it. A graphic joins the
 * manager's list when created and refreshes itself at once; later refreshes come from the manager.
 */
#include "match/presentation/visuals/LocalTeamGraphic.h"

#include "engine/canvas/Image.h"
#include "engine/canvas/UiRect.h"
#include "engine/graphics/MeshRenderer.h"
#include "match/players/Teams.h"
#include "match/presentation/visuals/LocalTeamColorManager.h"
#include "ui/localization/LocalizedText.h"

namespace game {

REGISTER(LocalTeamGraphic);
REGISTER(LocalTeamSwapMaterial);
REGISTER(LocalTeamSwapMesh);
REGISTER(LocalTeamSwapColor);
REGISTER(LocalTeamSwapSprite);
REGISTER(LocalTeamSwapTextColor);
REGISTER(LocalTeamSwapScale);
REGISTER(LocalTeamSwapPlace);
REGISTER(LocalTeamSwapRotation);

void LocalTeamGraphic::OnCreate() {
  // Without a manager the graphic keeps the look it gets from the next line until someone
  // refreshes it.
  if (LocalTeamColorManager::HasInstanceCheck()) LocalTeamColorManager::Inst()->Graphics.Add(this);
  Refresh();
}

// With trueBlue off, a local player on red passes true, and false != true picks blue; otherwise
// false != false picks red.
void LocalTeamGraphic::Refresh() { Refresh(Teams::LocalTeam() == Team::RED); }

// The list of one replaces the renderer's whole set of materials.
void LocalTeamSwapMaterial::Show(const Ref<Material>& variant) { Get<Renderer>()->SetMaterials({variant}); }
void LocalTeamSwapMesh::Show(const Ref<Mesh>& variant) { Get<MeshRenderer>()->mesh = variant; }
void LocalTeamSwapColor::Show(const Color& variant) { Get<Image>()->color = variant; }
void LocalTeamSwapSprite::Show(const Ref<Sprite>& variant) { Get<Image>()->sprite = variant; }
void LocalTeamSwapTextColor::Show(const Color& variant) { Get<LocalizedText>()->SetTextColor(variant); }
void LocalTeamSwapScale::Show(const Vector3& variant) { GetTransform()->SetLocalScale(variant); }
void LocalTeamSwapRotation::Show(const Vector3& variant) { GetTransform()->SetLocalEulerAngles(variant); }
void LocalTeamSwapPlace::Show(const Vector2& variant) { Get<UiRect>()->SetAnchoredPosition(variant); }

}  // namespace game
