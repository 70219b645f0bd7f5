#include "engine/graphics/Camera.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/Sky.h"
#include "match/hero/rig/Skin.h"
#include "match/presentation/visuals/LocalPlayerMeshProperties.h"
#include "models/GD.h"
#include "models/ShippedData.h"
#include "support/PictureWorld.h"
#include "support/match/HeroStage.h"

namespace game {
namespace {

constexpr int kTile = 240;  // pixels
constexpr size_t kMostTriangles = 1500;

// Where the camera looks from, in degrees: x down, y around the hero.
constexpr Vector3 kFront(8, 205, 0), kBehind(12, 60, 0), kAsInAMatch(48, 165, 0);

List<Text> Clothes() {
  List<Text> ids;
  for (const Shared<CatalogItem>& item : ShippedData::Catalog())
    if (item->itemClass == "skin") ids.Add(item->id);
  return ids;
}

// Tiles in reading order.
class Sheet {
 public:
  Sheet(int columns, int rows) : m_Picture(columns * kTile, rows * kTile, {255, 255, 255}) {}

  void Add(const Picture& tile) {
    int columns = m_Picture.width / kTile;
    int left = m_Count % columns * kTile, bottom = m_Picture.height - (m_Count / columns + 1) * kTile;
    for (int y = 0; y < kTile; ++y)
      for (int x = 0; x < kTile; ++x) m_Picture.At(left + x, bottom + y) = tile.At(x, y);
    ++m_Count;
  }
  void Save(const std::string& name) const { PictureWorld::Save(name, m_Picture); }

 private:
  Picture m_Picture;
  int m_Count = 0;
};

// Leaves its contact sheets as build/pictures/wardrobe-*.png.
struct WardrobeTest : PictureWorld, HeroStage {
  WardrobeTest() : PictureWorld(kTile, kTile) {
    camera->fieldOfView = 12;
    camera->background = Color(0.62f, 0.8f, 0.93f);
    Add<Sky>()->isVisible = false;
  }

  void CallIn(const Text& heroId) {
    if (model) Destroy(Ref(model->GetObject()));
    PictureWorld::Run(0.04);
    model = AddHero({0, 0.01f, 0}, 0, heroId).Get<SkinTarget>();
    PictureWorld::Run(1);
  }

  Picture Photograph(const Text& skinId, Vector3 view) {
    model->SetVisability(SkinArea::All, false);  // what is destroyed lasts to the end of the frame
    model->DestroyAll();
    Skin::Spawn(model.Get(), {skinId});
    bool isOnHead = model->Applied[0]->elements[0]->anchorBone == "head_bone";
    Vector3 middle = model->Get("head_bone")->Position() + Vector3(0, isOnHead ? 0.42f : -0.2f, 0);
    camera->GetTransform()->SetPose(middle - Euler(view) * Vector3(0, 0, isOnHead ? 4.6f : 6.4f), Euler(view));
    light->GetTransform()->SetEulerAngles({42, view.y + 28, 0});
    PictureWorld::Frame();
    return Screen::Capture();
  }

  void TryOnEveryHero(const List<Text>& skinIds) {
    constexpr int kInRow = 7;
    const int rows = (GD::IDs::HERO_IDS.Count() + kInRow - 1) / kInRow;
    std::vector<Sheet> sheets(size_t(skinIds.Count()), Sheet(kInRow, rows));
    for (const Text& heroId : GD::IDs::HERO_IDS) {
      CallIn(heroId);
      for (int i = 0; i < skinIds.Count(); ++i) sheets[size_t(i)].Add(Photograph(skinIds[i], kFront));
    }
    for (int i = 0; i < skinIds.Count(); ++i) sheets[size_t(i)].Save("wardrobe-" + skinIds[i].Str());
  }

  Camera* camera = Add<Camera>();
  Light* light = Add<Light>();
  Ref<SkinTarget> model;
};

TEST_F(WardrobeTest, EveryPieceOfTheCatalogueCanBeWorn) {
  CallIn("h_panda");
  ASSERT_FALSE(Clothes().IsEmpty());
  for (const Text& id : Clothes()) {
    SCOPED_TRACE(id.c_str());
    Skin::Spawn(model.Get(), {id});
    ASSERT_EQ(model->AppliedIds(), List<Text>{id});
    Ref<Skin> skin = model->Applied[0];
    EXPECT_NE(skin->CoveredAreas(), SkinArea::None);
    size_t triangles = 0;
    for (const Ref<SkinElement>& piece : skin->elements) {
      EXPECT_TRUE(model->Get(piece->anchorBone));
      EXPECT_TRUE(piece->GetInChildren<LocalPlayerMeshProperties>()) << "it wouldn't show through walls";
      for (const AnchoringPreset& preset : piece->presets)
        EXPECT_TRUE(preset.targetId.IsEmpty() || GD::IDs::HERO_IDS.Contains(preset.targetId))
            << preset.targetId.c_str();
      Ref<Mesh> mesh = piece->GetInChildren<MeshRenderer>()->mesh;
      ASSERT_TRUE(mesh);
      triangles += mesh->Corners().size() / 3;
    }
    EXPECT_GT(triangles, 0u);
    EXPECT_LE(triangles, kMostTriangles);
    model->DestroyAll();
  }
}

// In the catalogue's order, each from three sides.
TEST_F(WardrobeTest, ShowsAllClothes) {
  constexpr int kPerSheet = 8;
  CallIn("h_turtle");
  List<Text> clothes = Clothes();
  for (int first = 0; first < clothes.Count(); first += kPerSheet) {
    Sheet sheet(6, kPerSheet / 2);
    for (int i = first; i < std::min(first + kPerSheet, clothes.Count()); ++i)
      for (Vector3 view : {kFront, kBehind, kAsInAMatch}) sheet.Add(Photograph(clothes[i], view));
    sheet.Save("wardrobe-" + std::to_string(first / kPerSheet + 1));
  }
}

// One for each way of sitting on a head.
TEST_F(WardrobeTest, ShowsHatsOnEveryHero) {
  TryOnEveryHero({"s_black_cowboy_hat", "s_fbi_cap", "s_football_helmet", "s_heart_headband"});
}

TEST_F(WardrobeTest, DISABLED_ShowsAllClothesOnEveryHero) { TryOnEveryHero(Clothes()); }

}  // namespace
}  // namespace game
