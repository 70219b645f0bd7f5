/*
 * Checks how texts are looked up by key and how the language changes, through the service that
 * each test clones from its prefab. Lookups are static calls into what the opened service offers,
 * so Open comes before them. The chosen language is kept in Preferences, and the next opening
 * starts from it. Log lines that a step must cause are announced with ExpectLine just before that
 * step.
 */
#include "engine/storage/Preferences.h"
#include "engine/world/Resources.h"
#include "support/TestWorld.h"
#include "ui/localization/LoKeys.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationEvents.h"

namespace game {
namespace {

struct LocalizationTest : TestWorld {
  Ref<Localization> Open() { return Clone(Resources::Load<Localization>("Prefabs/Services/Localization")); }
  static int PacksInMemory() {
    int count = 0;
    for (const Ref<LanguagePreset>& preset : Localization::Preset()->presetManager.allPresets)
      count += preset->IsLoaded();
    return count;
  }
};

TEST_F(LocalizationTest, FindsTexts) {
  Open();
  EXPECT_EQ(Localization::Translate("Try again"), "Try again");
  EXPECT_EQ(Localization::Translate("Nobody wrote this"), "Nobody wrote this");
  EXPECT_EQ(Localization::Translate({}), nullptr);
  EXPECT_TRUE(Localization::HasLocalized("Ok"));
  EXPECT_FALSE(Localization::HasLocalized(""));
  EXPECT_FALSE(Localization::HasLocalized("yes"));

  EXPECT_EQ(LoKeys::OutOfGems.Value(), "Not enough gems");
  EXPECT_EQ(LoKeys::EmptyKey.Value(), nullptr);
  // With a fallback the missing key gives the fallback. Value has none to give, so it returns null
  // and logs the key.
  EXPECT_EQ(LocalizedKey("#nothing").TryGetValue("-"), "-");
  ExpectLine("Localized key is not found: #nothing");
  EXPECT_EQ(LocalizedKey("#nothing").Value(), nullptr);
}

TEST_F(LocalizationTest, ChangesTheLanguage) {
  Open();
  std::vector<std::string> heard;
  // The listener translates inside the event, which shows that the new texts are in place before
  // anybody hears of the change.
  LocalizationEvents::OnLanguageChanged->Add([&](LanguagePreset* language) {
    heard.push_back(language->Iso().Str() + " " + Localization::Translate("No").Str());
  });
  LocalizationPreset& preset = *Localization::Preset();
  EXPECT_EQ(preset.GetAllLanguages(), (List<Text>{"en", "de", "es", "ar"}));
  preset.SetLanguage("de");
  // Choosing the current language again raises no event: heard has a single "de Nein" at the end.
  preset.SetLanguage("de");
  // English was let go when German came, so one pack stays in memory.
  EXPECT_EQ(PacksInMemory(), 1);
  ExpectLine("Font is not found xx");
  // A language nobody has is still written to Preferences, but the German texts stay and no event
  // is raised.
  preset.SetLanguage("xx");
  EXPECT_EQ(std::count(lines.begin(), lines.end(), "Language is missing: xx"), 1);
  EXPECT_EQ(Preferences::GetText("language"), "xx");
  EXPECT_EQ(Localization::Translate("No"), "Nein");
  preset.SetLanguage("en");
  EXPECT_EQ(heard, (std::vector<std::string>{"de Nein", "en No"}));
}

TEST_F(LocalizationTest, BeginsWithTheLanguageOfLastTime) {
  Preferences::SetText("language", "es");
  Ref<Localization> service = Open();
  EXPECT_EQ(Localization::Translate("Yes"), "Sí");
  // Unloading by hand leaves Spanish as the current language without its texts, so the second Open
  // has to load them although the language does not change.
  Localization::Preset()->presetManager.m_preset->Unload();
  DestroyNow(service->GetObject());
  EXPECT_EQ(Localization::Translate("Yes"), "Yes") << "nobody offers a language";
  Open();
  EXPECT_EQ(Localization::Translate("Yes"), "Sí") << "its texts are there though it was the current one already";
}

TEST_F(LocalizationTest, LanguageThatIsGoneBecomesEnglish) {
  Preferences::SetText("language", "xx");
  ExpectLine("Font is not found xx");
  Open();
  EXPECT_EQ(LoKeys::OutOfGems.Value(), "Not enough gems");
}

TEST_F(LocalizationTest, UnreadablePackLeavesTheKeys) {
  Open();
  Ref<LanguagePreset> german = Localization::Preset()->presetManager.allPresets[1];
  // The preset stays in the list under its own name and only its path leads nowhere, so
  // SetLanguage finds the language and fails at the pack.
  german->resourcePath = "Localization/Packs/xx";
  ExpectLine("There is no language pack Localization/Packs/xx");
  Localization::Preset()->SetLanguage("de");
  EXPECT_EQ(Localization::Translate("No"), "No");
  // A pack that could not be read still counts as loaded. Translate then hands back the key, and
  // TryGetValue its fallback.
  EXPECT_TRUE(german->IsLoaded());
  ExpectLine("Localization dictinary is empty");
  EXPECT_EQ(LoKeys::No.TryGetValue("-"), "-");
}

}  // namespace
}  // namespace game
