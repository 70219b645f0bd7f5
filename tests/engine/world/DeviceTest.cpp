#include "engine/world/Device.h"

#include <fstream>
#include <thread>

#include "engine/base/Environment.h"
#include "engine/storage/Files.h"
#include "engine/storage/Signature.h"
#include "engine/world/Browser.h"
#include "engine/world/DeviceIdentity.h"
#include "engine/world/Permissions.h"
#include "support/TestWorld.h"

namespace engine {
namespace {

TEST(Device, KeepsItsId) {
  Files::Path data = std::filesystem::temp_directory_path() / ("device-" + std::to_string(getpid()));
  auto id = [](const Files::Path& folder) {
    // Each call is one launch that ends before the id is compared. The seed is the same each time,
    // so the two differing ids without a folder show that the id doesn't come from the seed.
    World world({.data = folder, .driven = true, .seed = 1});
    return Device::Facts->id;
  };
  Text kept = id(data);
  EXPECT_EQ(kept.Size(), 32);
  EXPECT_EQ(id(data), kept);
  EXPECT_NE(id(""), id(""));

  // As a power cut may leave the file; then the preferences know it, and at last a new one will do.
  auto damage = [&](const char* name, const std::string& text) { std::ofstream(data / name) << text; };
  // In turn: nothing, 32 zero bytes, one character short (31), one too many (33), the right length
  // with letters no id has, and far too long.
  for (const std::string& damaged : {std::string(), std::string(32, '\0'), kept.Str().substr(1), kept.Str() + "0",
                                     std::string(32, 'x'), std::string(999, '1')}) {
    damage("device_id", damaged);
    EXPECT_EQ(id(data), kept) << damaged;
    // With the preferences emptied, the right id can come from the device_id file alone, so the
    // launch before must have repaired it. This launch in turn refills the preferences, which the
    // next round needs when it damages the file again.
    damage("preferences.json", "{}");
    EXPECT_EQ(id(data), kept) << "the file is whole again";
  }
  // Now neither source holds a usable id, as "none" hasn't the right form. A new one is made, and
  // the launch after that must find it again.
  damage("device_id", "");
  damage("preferences.json", R"({"device_id":"none"})");
  Text fresh = id(data);
  EXPECT_EQ(fresh.Size(), 32);
  EXPECT_NE(fresh, kept);
  EXPECT_EQ(id(data), fresh);
  std::filesystem::remove_all(data);
}

TEST(Device, KeepsItsKeyToItself) {
  Files::Path data = std::filesystem::temp_directory_path() / ("key-" + std::to_string(getpid()));
  auto key = [&] {
    World world({.data = data, .driven = true, .seed = 1});
    EXPECT_FALSE(Device::Facts->id.IsEmpty());
    return DeviceIdentity::PublicKey();
  };
  auto read = [&](const char* name) {
    std::ifstream file(data / name);
    return std::string(std::istreambuf_iterator<char>(file), {});
  };
  const Bytes kept = key();
  const std::string secret = read("device_key");
  EXPECT_EQ(secret.size(), 32u);
  // The key must not leak into the preferences, which are a separate, readable file.
  EXPECT_EQ(read("preferences.json").find(secret), std::string::npos);
  for (const char* name : {"device_key", "device_key_copy"}) {
    EXPECT_EQ(std::filesystem::status(data / name).permissions(), std::filesystem::perms(0600));
    // One of the two key files is zeroed and the preferences are gone, so the key has to come from
    // the other file. The second round turns the roles round, which works only if the first has
    // restored device_key.
    std::ofstream(data / name) << std::string(32, '\0');
    std::filesystem::remove(data / "preferences.json");
    EXPECT_EQ(key(), kept) << name;
    EXPECT_EQ(read(name), secret) << "it is whole again";
  }
  // As it comes from another folder.
  std::ofstream(data / "device_key") << std::string(32, 'a');
  // A well-formed device_key wins over a copy that differs. The same answer after its removal
  // shows that the copy was brought into line during this launch.
  EXPECT_EQ(key(), Signature::PublicHalf(std::string(32, 'a')));
  std::filesystem::remove(data / "device_key");
  EXPECT_EQ(key(), Signature::PublicHalf(std::string(32, 'a')));
  std::filesystem::remove_all(data);
}

TEST(Device, KnowsWhatItRunsOn) {
  World world({.arguments = {"-link", "brawl://room/7"}, .driven = true});
  const DeviceFacts& facts = *Device::Facts;
  EXPECT_TRUE(facts.system.StartsWith("Linux ")) << facts.system.Str();
  EXPECT_GT(facts.processorCount, 0);
  EXPECT_GT(facts.memoryMb, 100);
  EXPECT_FALSE(facts.processor.IsEmpty());
  EXPECT_FALSE(facts.version.IsEmpty());
  EXPECT_FALSE(facts.identifier.IsEmpty());
  EXPECT_EQ(facts.launchAddress, "brawl://room/7");
  EXPECT_FALSE(Device::HasGraphics());
  EXPECT_TRUE(Environment("NOT_SET_ANYWHERE").IsAbsent());
}

TEST(Device, TakesTheSystemsLanguage) {
  // The language is the part before the underscore; "C", "POSIX" and an empty locale name no
  // language and fall back to English.
  struct {
    const char *locale, *language;
  } cases[] = {{"de_DE.UTF-8", "de"}, {"pt", "pt"}, {"C.UTF-8", "en"}, {"POSIX", "en"}, {"", "en"}};
  for (auto& [locale, language] : cases) {
    // LC_ALL outranks LC_MESSAGES, which outranks LANG. Setting all three keeps the locale of the
    // machine that runs the test from deciding the result.
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) setenv(name, locale, true);
    World world({.driven = false});
    EXPECT_EQ(Device::Facts->language, language) << locale;
  }
}

TEST(Device, AsksForPermissions) {
  World world(TestWorld::Settings());
  Text asked;
  Permissions::OnRequested->Add([&](const Text& name) { asked = name; });
  Permissions::Request("microphone");
  // The request is announced at once, but in a driven world nobody answers it: the permission
  // stays absent over a frame until Set grants it.
  EXPECT_EQ(asked, "microphone");
  world.Frame();
  EXPECT_FALSE(Permissions::Has("microphone"));
  Permissions::Set("microphone", true);
  EXPECT_TRUE(Permissions::Has("microphone"));
  Permissions::Set("microphone", false);
  EXPECT_FALSE(Permissions::Has("microphone"));

  World live({.driven = false});
  EXPECT_TRUE(Permissions::Has("microphone"));
}

// A live world hands the address to the system's opener, here a script that writes down its arguments.
TEST(Device, OpensWebAddressesOnly) {
  // Full of characters that a shell or a format string would act on; the address must reach the
  // opener unchanged and as a single argument.
  const Text nasty = "https://example.org/?a=$(touch${IFS}x)&b='\";`id` %s";
  World world({.driven = false});
  Files::Path folder = Files::DataFolder();
  // The output is written under another name and then moved, so the loop that waits for "opened"
  // can't read a half-written file.
  Files::WriteText("xdg-open", "#!/bin/sh\nprintf '%s|' \"$@\" > " + folder.string() + "/part\nmv " + folder.string() +
                                   "/part " + folder.string() + "/opened\n");
  std::filesystem::permissions(folder / "xdg-open", std::filesystem::perms::owner_all);
  std::string path = std::getenv("PATH");
  // Put first, the folder's script is found before an installed xdg-open.
  setenv("PATH", (folder.string() + ":" + path).c_str(), true);
  int failures = 0;
  auto onFailure = [&] { ++failures; };
  for (const char* refused :
       {"file:///etc/passwd", "-help", "javascript:alert(1)", "httpx://a", "", "https://a/\x1b[2J", "https://a/\nb"})
    Browser::Open(refused, onFailure);
  // Refusals are reported within Open itself, with no frame between, and leave no entry in Opened.
  // The control characters in the last two addresses are refused although the scheme is right.
  EXPECT_TRUE(Browser::Opened->IsEmpty());
  EXPECT_EQ(failures, 7);
  Browser::Open(nasty);
  for (int i = 0; i < 5000 && !std::filesystem::exists(folder / "opened"); ++i)
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  // The script puts "|" after each argument, so one at the end means that there was just one.
  EXPECT_EQ(Files::ReadText("opened"), nasty + "|");
  EXPECT_EQ(Browser::Opened->Count(), 1);

  Files::WriteText("xdg-open", "#!/bin/sh\nexit 3\n");  // it finds no browser
  std::filesystem::permissions(folder / "xdg-open", std::filesystem::perms::owner_all);
  Browser::Open("https://example.org", onFailure);
  setenv("PATH", path.c_str(), true);
  // The opener's exit code is known only after it has run, so the failure arrives in a later frame
  // and the loop has to keep the world going.
  for (int i = 0; i < 5000 && failures == 7; ++i) {
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    world.Frame();
  }
  EXPECT_EQ(failures, 8);

  World driven(TestWorld::Settings());
  Browser::Open("HTTP://example.org");
  EXPECT_EQ(Browser::Opened->Last(), "HTTP://example.org");
}

}  // namespace
}  // namespace engine
