/*
 * Checks how a character looks by reading single pixels of rendered frames. The fixture sets up a
 * camera, a light and one hero, and its points on the body are projected through the camera to
 * find the pixel to read. The tests change the renderer's own materials, render with Frame, take
 * the picture with Save and compare it with an earlier picture or a known colour. A change shows
 * up in the picture only after another Frame.
 */
#include "engine/graphics/Camera.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/SkinnedMeshRenderer.h"
#include "engine/world/Resources.h"
#include "support/PictureWorld.h"

namespace engine {
namespace {

// A fighter in front of a plain sky, or behind a wall that hides all but its head.
struct HeroLookTest : PictureWorld {
  Camera* camera = Add<Camera>();
  // Fields are initialized in order, before the constructor's body, so the hero exists by the time
  // the camera is placed.
  Ref<SkinnedMeshRenderer> hero = AddHero({0, 0, 0});

  HeroLookTest() {
    camera->GetTransform()->SetPosition({0, 0.8f, -4});
    camera->fieldOfView = 30;
    camera->background = kSky;
    Add<Light>()->GetTransform()->SetEulerAngles({30, 0, 0});
  }
  // Turns the figure by 180 degrees to face the camera, which stands at negative z. The result is
  // the renderer inside the figure; to move the whole hero, the tests go through its transform's
  // parent.
  Ref<SkinnedMeshRenderer> AddHero(Vector3 position) {
    Object* figure = Clone(Resources::Load<Object>("Prefabs/Gallery/Relaxed"), position, Euler(0, 180, 0));
    return figure->GetInChildren<SkinnedMeshRenderer>();
  }
  void AddWall() {
    MeshRenderer* wall = Add<MeshRenderer>("Wall");
    wall->mesh = Resources::Load<Mesh>("Meshes/Box");
    // Between the camera at z = -4 and the hero at 0. If the box measures one unit, its top is at
    // 0.4 + 0.5 = 0.9, which covers the chest at 0.82 and leaves the cheek at 1.15 in sight.
    wall->GetTransform()->SetPosition({0, 0.4f, -0.8f});
    wall->GetTransform()->SetLocalScale({3, 1, 0.2f});
    wall->OwnMaterial().shader = Resources::Load<Shader>("Shaders/Unlit");
    wall->OwnMaterial().SetMainColor(kWall);
  }
  // Projects with the camera as it is now, so the camera must not have moved since the picture was
  // taken.
  Color32 At(const Picture& picture, Vector3 point) {
    Vector3 place = camera->WorldToScreen(point);
    return picture.At(int(place.x), int(place.y));
  }
  // 765 is 3 * 255, so white gives 1 and black 0.
  static float Brightness(Color32 c) { return float(c.r + c.g + c.b) / 765; }

  static constexpr Color kSky{0.5f, 0.8f, 1}, kWall{0.8f, 0.6f, 0.4f};
  // These lie at z = -0.2, on the side of the body that faces the camera, for a hero at the
  // origin. Add the hero's position for one that stands elsewhere.
  static constexpr Vector3 kChest{0, 0.82f, -0.2f}, kCheek{-0.13f, 1.15f, -0.2f}, kHip{0, 0.55f, -0.2f};
};

TEST_F(HeroLookTest, DarkLineRunsAroundTheBody) {
  // Walks right from the left edge in the chest's row of pixels, past the sky, whose brightness is
  // about 0.77, to the first dark pixel, then counts how many dark ones follow.
  auto width = [&](const char* name) {
    Frame();
    Picture picture = Save(name);
    int y = int(camera->WorldToScreen(kChest).y), x = 0, dark = 0;
    while (Brightness(picture.At(x, y)) > 0.25f) ++x;
    while (Brightness(picture.At(x + dark, y)) < 0.25f) ++dark;
    return dark;
  };
  hero->OwnMaterial(1).SetFloat("_OutlineWidth", 1);
  // With the outline of slot 0 at zero, the width found is that of slot 1 alone.
  hero->OwnMaterial(0).SetFloat("_OutlineWidth", 0);
  int thin = width("hero-thin-outline");
  hero->OwnMaterial(1).SetFloat("_OutlineWidth", 8);
  // 8 x 2 pixels on 1080 lines are 5 on 360.
  EXPECT_NEAR(width("hero-thick-outline"), 5, 1);
  EXPECT_LE(thin, 2);
}

TEST_F(HeroLookTest, ShowsThroughTheWallOnceAndOnlyWhenAsked) {
  AddWall();
  Frame();
  Picture hidden = Save("hero-behind-wall");
  EXPECT_EQ(At(hidden, kChest), Color32(kWall));
  EXPECT_GT(At(hidden, kCheek).r, 140);  // above the wall

  // Only the shader is exchanged; the other values of the hero's own materials stay.
  hero->OwnMaterial(0).shader = Resources::Load<Shader>("Shaders/CharacterSilhouette");
  hero->OwnMaterial(1).shader = Resources::Load<Shader>("Shaders/ClothingSilhouette");
  Frame();
  Picture seen = Save("hero-through-wall");
  // Belt, shirt and legs lie over each other, yet the wall is darkened by half everywhere.
  for (Vector3 point : {kChest, kHip, Vector3(-0.05f, 0.62f, 0)}) {
    // Half of the wall's colour (0.8, 0.6, 0.4). If two overlapping parts both darkened it, red
    // would fall to about 51 instead of 102, far outside the tolerance of 2.
    Color32 color = At(seen, point), half = Color(0.4f, 0.3f, 0.2f);
    EXPECT_NEAR(color.r, half.r, 2);
    EXPECT_NEAR(color.b, half.b, 2);
  }
  // Above the wall nothing hides the cheek, so the silhouette shaders must draw it exactly as the
  // ordinary ones did.
  EXPECT_EQ(At(seen, kCheek), At(hidden, kCheek));

  // Now in front of the wall at z = -0.8, so the body itself must show and not its silhouette. The
  // point to read moves along with it.
  hero->GetTransform()->Parent()->SetPosition({0, 0, -1.5f});
  Frame();
  Picture before = Save("hero-before-wall");
  EXPECT_GT(At(before, kChest + Vector3(0, 0, -1.5f)).b, 100);  // its blue shirt
}

TEST_F(HeroLookTest, FlashAndSketchTouchOneHeroOnly) {
  hero->GetTransform()->Parent()->SetPosition({-0.5f, 0, 0});
  AddHero({0.5f, 0, 0});
  Vector3 left(-0.5f, 0, 0), right(0.5f, 0, 0);
  Frame();
  Picture plain = Save("two-heroes");
  hero->OwnMaterial().SetColor("_Emission", Color(255, 40, 40));
  Frame();
  Picture flash = Save("hero-flash");
  Color32 cheek = At(flash, kCheek + left);
  EXPECT_GT(cheek.r, 180);
  EXPECT_LT(cheek.g, 60);  // brighter than any screen, it still is red
  EXPECT_EQ(At(flash, kCheek + right), At(plain, kCheek + right));
  // OwnMaterial without an argument means slot 0, so the chest, drawn from another slot, must not
  // flash.
  EXPECT_EQ(At(flash, kChest + left), At(plain, kChest + left));

  hero->OwnMaterial().SetColor("_Emission", Color::Black());
  hero->OwnMaterial().SetKeyword("TCP2_SKETCH", true);
  Frame();
  Picture sketch = Save("hero-sketch");
  // Strokes: the forehead of the other one is even, this one's is not.
  auto contrast = [&](Vector3 hero) {
    // Spread of brightness over 12 points across the forehead, from x = -0.1 to -0.1 + 11 * 0.008
    // = -0.012. The limits start at the opposite ends, so the first sample replaces both.
    float low = 1, high = 0;
    for (int i = 0; i < 12; ++i) {
      float bright = Brightness(At(sketch, hero + Vector3(-0.1f + float(i) * 0.008f, 1.42f, -0.15f)));
      low = std::min(low, bright), high = std::max(high, bright);
    }
    return high - low;
  };
  EXPECT_GT(contrast(left), 0.2f);
  EXPECT_LT(contrast(right), 0.1f);
  hero->OwnMaterial().SetKeyword("TCP2_SKETCH", false);
  Frame();
  EXPECT_EQ(At(Save("hero-plain-again"), kCheek + left), At(plain, kCheek + left));
}

TEST_F(HeroLookTest, BakedPoseStandsWhereTheBodyDoes) {
  Transform* root = hero->GetTransform()->Parent();
  // A scaled root and a turned shoulder make the pose differ from the one at rest, so a bake that
  // ignored either would be seen.
  root->SetLocalScale(Vector3(1.2f));
  root->FindChild("bones/pelvis_bone/middle_bone/breast_bone/left_shoulder_bone")->SetLocalEulerAngles({0, 0, 60});
  camera->GetTransform()->SetPosition({0, 0.8f, -5});
  Frame();
  Picture living = Save("hero-living");
  MeshRenderer* copy = Add<MeshRenderer>();
  copy->mesh = Resources::Make<Mesh>();
  hero->Bake(*copy->mesh);
  copy->SetMaterials(hero->Materials());
  // Takes over position and rotation but no scale: the root's factor of 1.2 has to be in the baked
  // vertices already.
  copy->GetTransform()->SetPose(hero->GetTransform()->Position(), hero->GetTransform()->Rotation());
  hero->SetEnabled(false);
  Frame();
  Picture baked = Save("hero-baked");
  int different = 0;
  // Counts pixels whose green differs clearly; fewer than 40 may, which leaves room for small
  // differences along edges.
  for (size_t i = 0; i < living.pixels.size(); ++i) different += std::abs(living.pixels[i].g - baked.pixels[i].g) > 30;
  EXPECT_LT(different, 40);
}

}  // namespace
}  // namespace engine
