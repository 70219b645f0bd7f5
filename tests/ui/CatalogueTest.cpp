// Whatever players can own, open or choose has a picture and a name. The sheets in build/pictures/ show them all.
#include "engine/graphics/TextureRecipe.h"
#include "engine/video/VideoClip.h"
#include "engine/world/Resources.h"
#include "models/InventoryItem.h"
#include "models/SharedCatalog.h"
#include "models/ShippedData.h"
#include "models/SuperpowerConfig.h"
#include "support/PictureWorld.h"
#include "ui/localization/LocalizationPreset.h"
#include "ui/widgets/SimpleSpriteContainer.h"
#include "ui/widgets/SpriteContainer.h"

namespace game {
namespace {

// Shared tools for the catalogue's tests: the container that finds pictures by id, a check that a
// picture is not nearly empty, and a painter of sheets for looking them over.
struct CatalogueTest : PictureWorld {
  Ref<SpriteContainer> pictures = Resources::Load<SpriteContainer>("Sprites/Pictures");

  static Value Read(const Text& path) { return ParseJson(Resources::Load<TextAsset>(path)->text); }

  // More than a twentieth of the pixels must be nearly opaque: of 100 x 100 pixels, over 500 with
  // an alpha above 200. The ASSERT leaves only this function, so the caller goes on to its next
  // sprite.
  static void ExpectSomethingToSee(const Text& id, const Ref<Sprite>& sprite) {
    ASSERT_TRUE(sprite) << id.Str() << " has no picture";
    Picture picture = sprite->texture->Pixels();
    auto solid = std::ranges::count_if(picture.pixels, [](Color32 pixel) { return pixel.a > 200; });
    EXPECT_GT(solid, std::ssize(picture.pixels) / 20) << id.Str();
  }

  // Row by row from the top, forty on a sheet, on the blue of the menu's cells.
  static void SaveSheets(const Text& name, const List<Ref<Sprite>>& sprites, int columns = 8,
                         Vector2 cell = {240, 240}) {
    constexpr int kOnSheet = 40;
    for (int first = 0; first < sprites.Count(); first += kOnSheet) {
      // The last sheet takes what remains, and rows are rounded up: 45 sprites give sheets of 40
      // and 5, and 9 sprites in 8 columns need (9 + 7) / 8 = 2 rows.
      int count = std::min(kOnSheet, sprites.Count() - first), rows = (count + columns - 1) / columns;
      Picture sheet(columns * int(cell.x), rows * int(cell.y), Color32(70, 140, 225));
      for (int i = 0; i < count; ++i) {
        const Ref<Sprite>& sprite = sprites[first + i];
        // A missing sprite leaves its cell blue, so the others keep their places.
        if (!sprite) continue;
        Picture one(int(cell.x), int(cell.y), sheet.At(0, 0));
        // Fits the sprite into the cell with its proportions kept, measured in cell heights. A 480
        // x 240 sprite in a 240 x 240 cell is scaled by 0.5 to 240 x 120, which gives (1, 0.5),
        // and 0.96 then leaves a margin.
        Vector2 size = sprite->Area() * std::min(cell.x / sprite->Area().x, cell.y / sprite->Area().y) / cell.y;
        PaintLayer({.size = size * 0.96f, .texture = Texture::Create(sprite->texture->Pixels(), false)}, one);
        // Row 0 of a picture is at the bottom, so the order of rows is turned round. With 8
        // columns and 2 rows, sprite 0 lands in the upper row and sprite 9 in the lower one,
        // second from the left.
        for (int y = 0; y < one.height; ++y)
          std::copy_n(&one.At(0, y), one.width,
                      &sheet.At(i % columns * one.width, (rows - 1 - i / columns) * one.height + y));
      }
      Save("sheet-" + name + "-" + std::to_string(first / kOnSheet + 1), sheet);
    }
  }

  static List<Ref<Sprite>> AllBelow(const char* folder) {
    List<Ref<Sprite>> sprites;
    for (const Text& path : Resources::PathsBelow(folder)) {
      sprites.Add(Resources::Load<Sprite>(path));
      ExpectSomethingToSee(path, sprites.Last());
    }
    return sprites;
  }
};

struct ItemsTest : CatalogueTest, testing::WithParamInterface<const char*> {};
// The class also becomes the end of the test's name, so a failure tells which class it concerns.
INSTANTIATE_TEST_SUITE_P(Catalogue, ItemsTest, testing::Values("hero", "card", "skin", "emote", "chest", "booster"),
                         [](const auto& itemClass) { return itemClass.param; });

TEST_P(ItemsTest, HaveAPictureAndANameInEveryLanguage) {
  Ref<SpriteContainer> portraits = Resources::Load<SpriteContainer>("Sprites/Portraits");
  const auto& languages = Resources::Load<LocalizationPreset>("Localization/Languages")->presetManager.allPresets;
  for (const Ref<LanguagePreset>& language : languages) language->Load();
  List<Ref<Sprite>> sprites;
  for (const Shared<CatalogItem>& item : ShippedData::Catalog()) {
    if (item->itemClass != GetParam()) continue;
    for (const Ref<LanguagePreset>& language : languages) {
      EXPECT_FALSE(language->TextOf(item->displayName).IsEmpty())
          << item->displayName.Str() << " is missing in " << language->Name().Str();
      // A description may be left out, but one that is given needs a text in each language.
      EXPECT_TRUE(item->description.IsEmpty() || !language->TextOf(item->description).IsEmpty())
          << item->description.Str();
    }
    Ref<Sprite> sprite = pictures->GetSprite(item->id);
    ExpectSomethingToSee(item->id, sprite);
    // Looking up the id from the sprite gives a single answer, so two items sharing one sprite
    // cannot both pass.
    EXPECT_EQ(pictures->GetSpriteId(sprite, "none"), item->id);
    sprites.Add(portraits->GetSprite(item->id));
    // The portrait may be the very same sprite, which has just been checked.
    if (sprites.Last() != sprite) ExpectSomethingToSee(item->id, sprites.Last());
  }
  // Without this, a class with no items would pass with nothing checked.
  EXPECT_FALSE(sprites.IsEmpty());
  SaveSheets(GetParam(), sprites);
}

TEST_F(CatalogueTest, RoadModesAndIconsHavePictures) {
  Value road = Read("TitleData/trophy_road");
  for (const Value& step : *road["items"].AsArray()) EXPECT_TRUE(pictures->GetSprite(step["id"].ToText()));
  for (const Text& mode : Resources::PathsBelow("Modes/"))
    EXPECT_TRUE(pictures->GetSprite(mode.Split('/').back().ToLower()));
  SaveSheets("icons", AllBelow("Sprites/Icons/"));
}

TEST_F(CatalogueTest, PowersAbilitiesAndEmotesHaveSmallFilms) {
  List<Text> films = {"Features/missions"};
  SharedCatalog::Update(ShippedData::Catalog());
  for (const Text& id : GD::IDs::HERO_IDS) films.Add("Superpowers/" + SuperpowerConfig::Get(id, 0)->id);
  for (const Text& id : GD::IDs::EMOTE_IDS) films.Add("Emotes/" + id);
  Value road = Read("TitleData/trophy_road");
  // A step "ability_x" of the road stands for the film "Abilities/x"; steps with other ids are
  // passed over.
  for (const Value& step : *road["items"].AsArray())
    if (Text id = step["id"].ToText(); id.StartsWith("ability_")) films.Add(id.Replace("ability_", "Abilities/"));
  uintmax_t bytes = 0;
  for (const Text& name : films) {
    Ref<VideoClip> film = Resources::Load<VideoClip>("Videos/" + name);
    ASSERT_TRUE(film) << name.Str();
    EXPECT_GT(film->Length(), 1) << name.Str();
    // The sizes add up to one limit of 5,000,000 bytes for the whole list, so a new film uses up
    // room shared with the others.
    bytes += std::filesystem::file_size(film->File());
  }
  EXPECT_LT(bytes, 5'000'000u);
}

TEST_F(CatalogueTest, EachEmoteIsSaidByANumberOfItsOwn) {
  std::set<int64_t> numbers;
  std::set<std::string> emotes;
  Value chat = Read("Match/Chat");
  for (const Value& film : *chat["videos"].AsArray()) {
    const std::string id = film["itemId"].ToText().Str();
    // insert() reports false in second when the value is already there, which catches an emote
    // with two films and, below, a number used twice.
    EXPECT_TRUE(emotes.insert(id).second) << id << " has two";
    EXPECT_TRUE(numbers.insert(film["mId"].ToInt()).second) << id << " has another one's";
  }
  for (const Text& id : GD::IDs::EMOTE_IDS)
    EXPECT_TRUE(emotes.contains(id.Str())) << id.Str() << " is missing in content/Match/Chat.json";
}

TEST_F(CatalogueTest, ArenasAndOffersHavePictures) {
  Value arenas = Read("TitleData/scene_settings");
  List<Ref<Sprite>> sprites = AllBelow("Sprites/Offers/");
  for (const Value& arena : *arenas.AsArray()) {
    sprites.Add(pictures->GetSprite(arena["id"].ToText()));
    ExpectSomethingToSee(arena["id"].ToText(), sprites.Last());
  }
  // Three cells of 640 make a sheet 1920 pixels wide.
  SaveSheets("arenas", sprites, 3, {640, 360});
}

TEST_F(CatalogueTest, EveryCountryHasAFlagOrAPlate) {
  Ref<SimpleSpriteContainer> flags = Resources::Load<SimpleSpriteContainer>("Sprites/Countries");
  List<Ref<Sprite>> sprites = AllBelow("Sprites/Flags/");
  for (const Ref<Sprite>& flag : sprites) EXPECT_EQ(flags->GetSprite(flag->Name().ToLower()), flag);
  // Runs through AB, CD and so on to YZ, thirteen codes that use each letter once. Some belong to
  // countries, such as GH, and others to none, such as YZ; both kinds must give a picture.
  for (char letter = 'A'; letter < 'Z'; letter += 2) {
    Text code = std::string{letter, char(letter + 1)};
    sprites.Add(flags->GetSprite(code));
    ExpectSomethingToSee(code, sprites.Last());
    EXPECT_EQ(flags->GetSprite(code.ToLower()), sprites.Last());
  }
  SaveSheets("flags", sprites, 8, {160, 120});
  // Two characters that are not letters get no picture. The lookup logs an error line, which has
  // to be expected or it would fail the test.
  EXPECT_FALSE(flags->GetSprite("\"}"));
  ExpectLine("Sprite is not found:\"}");
}

}  // namespace
}  // namespace game
