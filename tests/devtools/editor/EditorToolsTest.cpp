/*
 * Writes settings files for the screenshot taker, runs it and reads the pictures back as pixels.
 * The tests compare a cut-out with a full frame and check that one failing target does not stop
 * the next. A last test moves a lamp for baking and puts it back.
 */
#include "devtools/editor/ObjectScreenshotTaker.h"
#include "devtools/editor/PeculiarLightmapBaker.h"
#include "engine/storage/Files.h"
#include "support/PictureWorld.h"

namespace game::Kesh::EditorTools {
namespace {

struct SpritesTest : PictureWorld {
  // The members go in after a comma, so they must be one or more JSON members without a trailing
  // comma.
  static bool SaveWith(const Text& members) {
    Files::WriteText("sprites.json",
                     R"({ "children": [{ "name": "Nothing" }], "components": { "ObjectScreenshotTaker": {
        "width": 200, "height": 100, "saveFolder": ")" +
                         Text(Files::DataFolder().string()) + "/out\", " + members + "} } }");
    return ObjectScreenshotTaker::SaveSprites((Files::DataFolder() / "sprites.json").string());
  }
  static Picture Saved(const std::string& name) { return DecodePicture(Files::Read("out/" + name + ".png")).value(); }
};

TEST_F(SpritesTest, EachTargetIsCutOutUnlessTheSettingsSayOtherwise) {
  ASSERT_TRUE(SaveWith(R"("targets": ["res:Prefabs/Chests/c_golden", "res:Prefabs/Chests/c_wooden"])"));
  Picture chest = Saved("c_golden_sprite");
  // The frame is 200 by 100. A cut-out is trimmed to the chest and clear in its corner, while
  // below, without transparentBg, the full 200 stay and the corner is opaque.
  EXPECT_LT(chest.width, 150);
  EXPECT_GT(chest.height, 85);
  EXPECT_EQ(chest.At(0, 0).a, 0);
  EXPECT_EQ(chest.At(chest.width / 2, chest.height / 2).a, 255);
  EXPECT_NE(Saved("c_wooden_sprite").pixels, chest.pixels);

  ASSERT_TRUE(
      SaveWith(R"("targets": ["res:Prefabs/Chests/c_golden"], "transparentBg": false, "fileNameFormat": "{goName}")"));
  EXPECT_EQ(Saved("c_golden").width, 200);
  EXPECT_EQ(Saved("c_golden").At(0, 0).a, 255);
}

TEST_F(SpritesTest, ATargetThatShowsNothingFailsButNotTheOthers) {
  ExpectLine("Nothing is seen of Nothing");
  EXPECT_FALSE(SaveWith(R"("targets": ["Nothing", "res:Prefabs/Chests/c_steel"])"));
  // The one file is c_steel's, which comes after the failing target.
  EXPECT_EQ(Files::List("out").size(), 1u);
}

using BakerTest = TestWorld;

TEST_F(BakerTest, MovesItsTargetInTheWorldAndBack) {
  Transform* turned = NewObject()->GetTransform();
  turned->SetEulerAngles({0, 90, 0});
  Transform* lamp = NewObject("Lamp", turned)->GetTransform();
  PeculiarLightmapBaker::MoveTargetOnBake move{.target = lamp, .deltaPosition = {1, 2, 0}};
  move.Apply();
  // The shift counts in the world's axes. Taken in those of the parent, which is turned by 90
  // degrees, the 1 along X would end up along Z.
  EXPECT_LT(Length(lamp->Position() - Vector3(1, 2, 0)), 1e-5f);
  move.Revert();
  EXPECT_LT(Length(lamp->Position()), 1e-5f);
}

}  // namespace
}  // namespace game::Kesh::EditorTools
