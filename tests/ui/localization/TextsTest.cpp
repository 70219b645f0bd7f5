// Whoever names a new text adds it to every language: content/Localization/Packs.
#include <fstream>
#include <regex>
#include <set>

#include "engine/world/Resources.h"
#include "support/TestWorld.h"
#include "ui/localization/LocalizationPreset.h"

namespace game {
namespace {

using Strings = std::set<std::string>;

void Collect(const std::string& text, const std::regex& pattern, FunctionRef<void(const std::smatch&)> take) {
  for (std::sregex_iterator at(text.begin(), text.end(), pattern), end; at != end; ++at) take(*at);
}

void ReadAll(const char* folder, FunctionRef<void(const std::string&)> read) {
  for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
    if (!entry.is_regular_file() || entry.path().string().starts_with("src/engine/")) continue;
    std::ifstream file(entry.path());
    read(std::string(std::istreambuf_iterator<char>(file), {}));
  }
}

// Up to the bracket that closes the call: what is joined to a translation is no key.
std::string Arguments(const std::string& rest) {
  int depth = 0;
  bool isText = false;
  for (size_t i = 0; i < rest.size(); ++i) {
    if (rest[i] == '"') isText = !isText;
    if (!isText) depth += (rest[i] == '(') - (rest[i] == ')');
    if (depth < 0) return rest.substr(0, i);
  }
  return rest;
}

// In code: what stands where a LocalizedKey is made or a text is looked up, and every "#name" that is no colour.
// In content: what labels and the catalogue name.
Strings NamedKeys() {
  static const std::regex kMade(
      R"((LocalizedKey\b[>)\s\w]*=|LocalizedKey\s*[({]|Translate\(|->SetKey\(|Localized\()\s*([^;]*);)");
  static const std::regex kText(R"re("([^"\n]*)")re");
  static const std::regex kSigned(R"re("(#(?![0-9A-Fa-f]{3,8}")\w+)")re");
  static const std::regex kStored(R"re("(m_dictKey|localized\w*|key|textKey|goText|matchOverText)": *"([^"\n]*)")re");
  Strings keys;
  ReadAll("src", [&](const std::string& code) {
    Collect(code, kSigned, [&](const std::smatch& match) { keys.insert(match[1]); });
    Collect(code, kMade, [&](const std::smatch& match) {
      Collect(Arguments(match[2]), kText, [&](const std::smatch& text) { keys.insert(text[1]); });
    });
  });
  for (const char* folder :
       {"content/Prefabs", "content/Scenes", "content/Catalogue", "content/TitleData", "content/Match"})
    ReadAll(folder, [&](const std::string& file) {
      Collect(file, kStored, [&](const std::smatch& match) { keys.insert(match[2]); });
    });
  keys.erase("");
  return keys;
}

Strings Places(const Text& text) {
  Strings places;
  Collect(text.Str(), std::regex(R"(\{\w+\})"), [&](const std::smatch& match) { places.insert(match[0]); });
  return places;
}

// What only some languages say in another way of two or a few: see Localization::Count.
bool IsForm(const Text& key) { return key.EndsWith("#two") || key.EndsWith("#few"); }

TEST_F(TestWorld, EveryLanguageHasEveryText) {
  Ref<LocalizationPreset> languages = Resources::Load<LocalizationPreset>("Localization/Languages");
  Ref<LanguagePreset> english = languages->presetManager.allPresets[0];
  english->Load();
  Strings keys = NamedKeys();
  EXPECT_GT(keys.size(), 100);
  for (const Ref<LanguagePreset>& language : languages->presetManager.allPresets) {
    language->Load();
    EXPECT_EQ(language->languagePack->code, language->Iso());
    for (const auto& [key, text] : language->languagePack->dictionary)
      keys.insert(IsForm(key) ? key.Str().substr(0, key.Str().rfind('#')) : key.Str());
  }

  for (const Ref<LanguagePreset>& language : languages->presetManager.allPresets) {
    SCOPED_TRACE(language->Iso().Str());
    std::string missing;
    for (const std::string& key : keys) {
      const Text text = language->TextOf(key);
      if (text.IsEmpty()) missing += " \"" + key + "\"";
      if (!text.IsEmpty()) EXPECT_EQ(Places(text), Places(english->TextOf(key))) << key;
    }
    EXPECT_EQ(missing, "") << "These texts are missing in " << language->resourcePath.Str();
  }
}

// A label lays them out from right to left, letter by letter: "Go 12" would read "21 oG".
TEST_F(TestWorld, ArabicTextsHaveNothingThatReadsFromTheLeft) {
  Ref<LanguagePreset> arabic = Resources::Load<LanguagePreset>("Localization/Languages/ar");
  arabic->Load();
  for (const auto& [key, text] : arabic->languagePack->dictionary) {
    std::string bare = std::regex_replace(text.Str(), std::regex(R"(\{\w+\}|<[^>]*>)"), "");
    EXPECT_FALSE(std::regex_search(bare, std::regex("[A-Za-z0-9]"))) << key.Str() << ": " << text.Str();
  }
}

}  // namespace
}  // namespace game
