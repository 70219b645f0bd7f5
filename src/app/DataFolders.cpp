#include "app/DataFolders.h"

#include <pwd.h>
#include <unistd.h>

#include <algorithm>

#include "backend/local/store/SharedStore.h"
#include "engine/base/DeviceFault.h"
#include "engine/base/Json.h"
#include "engine/storage/FileLock.h"
#include "engine/storage/Files.h"
#include "engine/storage/Signature.h"
#include "engine/world/DeviceIdentity.h"
#include "services/LocalSocialLogin.h"

namespace game::DataFolders {
namespace {

using namespace engine;
using Path = std::filesystem::path;

constexpr const char *kPreferences = "preferences.json", *kPassword = "cipher.json", *kEnciphered = ".ejs";
constexpr const char *kPlayer = "player_id", *kSignedOut = "former_player_id", *kOwed = "owed_rewards",
                     *kDeviceId = "device_id";
constexpr const char* kKeys[] = {"device_key", "device_key_copy"};  // the same one, in case that a file gets lost

bool Has(const Path& folder, const char* file) {
  std::error_code none;
  return exists(folder / file, none);
}

// ---- Which there are

Path HomeOfUser() {
  const char* home = std::getenv("HOME");
  if (home && *home) return home;
  if (Has(".", ".local/share/brawl")) return ".";  // where earlier versions kept it then
  const passwd* user = getpwuid(getuid());
  return user && user->pw_dir && *user->pw_dir ? user->pw_dir : ".";
}

Path HomeOfData() {
  const char* data = std::getenv("XDG_DATA_HOME");
  if (data && *data) return data;
  // Where earlier versions kept it when that was set to nothing.
  auto isThere = [](const char* file) { return Has("brawl", file); };
  if (data && std::ranges::any_of(std::array{kPreferences, "at", "shared"}, isThere)) return ".";
  return HomeOfUser() / ".local/share";
}

// A game that plays itself would rename the player, spend his coins and turn his sound off.
Path UsualFolder(const WorldSettings& settings) {
  Path folder = std::filesystem::absolute(HomeOfData() / "brawl");
  return settings.HasArgument("-selfplay") ? folder / "selfplay" : folder;
}

// Of a friend's backend; else empty.
std::string Address(const WorldSettings& settings) {
  return settings.HasArgument("-batchmode") ? "" : settings.ArgumentAfter("-endpoint");
}

std::filesystem::file_time_type LastUse(const Path& folder) {
  std::error_code none;
  return last_write_time(folder / kPreferences, none);
}

// Those for other addresses, the latest first.
std::vector<Path> OtherFriends(const WorldSettings& settings) {
  std::vector<Path> folders;
  std::error_code none;
  for (std::filesystem::directory_iterator at(UsualFolder(settings) / "at", none), end; at != end; at.increment(none))
    if (Has(at->path(), kPreferences) && at->path() != Of(settings)) folders.push_back(at->path());
  std::ranges::sort(folders, std::greater(), &LastUse);
  return folders;
}

// ---- What is in one

void Copy(const Path& file, const Path& from, const Path& to) { Files::Write(to / file, Files::Read(from / file)); }

Value::Object ReadPreferences(const Path& folder) {
  auto preferences = Value::Object::Empty();
  if (!Has(folder, kPreferences)) return preferences;
  try {
    preferences = FromJson<Value::Object>(Files::ReadText(folder / kPreferences));
  } catch (const std::exception&) {}  // whoever plays there hears of it
  return preferences;
}

Text Find(const Value::Object& preferences, const char* key) {
  const Value* value = preferences.Find(key);
  return value ? value->ToText() : Text();
}

// A damaged file is none.
Text IdIn(const Path& folder, const char* file) {
  Text id = Has(folder, file) ? Files::ReadText(folder / file).Trim() : Text();
  return DeviceIdentity::IsId(id) ? id : Text();
}

Text DeviceIn(const Path& folder) {
  Text id = IdIn(folder, kDeviceId);
  if (id.IsEmpty()) id = Find(ReadPreferences(folder), kDeviceId);
  return DeviceIdentity::IsId(id) ? id : Text();
}

Text KeyIn(const Path& folder) {
  Text key = IdIn(folder, kKeys[0]);
  return key.IsEmpty() ? IdIn(folder, kKeys[1]) : key;
}

Text PasswordIn(const Path& folder) { return Has(folder, kPassword) ? Files::ReadText(folder / kPassword) : Text(); }

// Earlier versions had only the usual folder, and noted whose backend its player belongs to.
bool IsOfFriend(const Path& usual, const std::string& address) {
  return !address.empty() && Find(ReadPreferences(usual), "tessel_connection").Contains('"' + address + '"');
}

// Where a new folder finds what it begins with, the best first.
std::vector<Path> Forerunners(const WorldSettings& settings) {
  std::vector<Path> folders = OtherFriends(settings);
  const Path usual = UsualFolder(settings);
  if (usual != Of(settings))
    folders.insert(IsOfFriend(usual, Address(settings)) ? folders.begin() : folders.end(), usual);
  return folders;
}

// ---- What goes from one to another

Value::Array OwedIn(const Value::Object& preferences) {
  Text owed = Find(preferences, kOwed);
  return owed.IsEmpty() ? Value::Array::Empty() : FromJson<Value::Array>(owed);
}

void WritePreferences(const Path& folder, Value::Object preferences, const Value::Array& owed) {
  if (owed.IsEmpty())
    preferences.Remove(kOwed);
  else
    preferences.Set(kOwed, ToJson(owed));
  Files::WriteText(folder / kPreferences, ToJson(preferences));
}

// All but what is owed. The preferences come last: with them it is done.
void CopyPlayer(const Path& from, const Path& to) {
  constexpr const char* kSocial = services::LocalSocialLogin::kFile;  // he may have come by it
  if (Has(from, kSocial))
    Copy(kSocial, from, to);
  else
    remove(to / kSocial);
  for (const Files::Entry& entry : Files::List(from))
    if (Path file = entry.name.Str(); file == kPassword || file.extension() == kEnciphered) Copy(file, from, to);
  WritePreferences(to, ReadPreferences(from), OwedIn(ReadPreferences(to)));
}

// What is owed stands in one folder only, or it could be paid twice. Without a player that of all.
void MoveOwed(const Path& from, const Path& to, const Text& player) {
  const Value::Object theirs = ReadPreferences(from), ours = ReadPreferences(to);
  Value::Array owed = OwedIn(ours), left = Value::Array::Empty();
  const Value::Array all = OwedIn(theirs);
  for (const Value& each : all)
    if (!player.IsEmpty() && each["playerId"].ToText() != player)
      left.Add(each);
    else if (!owed.Contains(each))  // a kill may have come between the two files
      owed.Add(each);
  if (left.Count() == all.Count()) return;
  const auto lastUse = LastUse(from);
  WritePreferences(to, ours, owed);
  WritePreferences(from, theirs, left);
  last_write_time(from / kPreferences, lastUse);
}

void MoveOwedUnlessInUse(const Path& from, const Path& to, const Text& player) {
  if (OwedIn(ReadPreferences(from)).IsEmpty()) return;
  try {
    const FileLock lock(from / kGameLock);
    MoveOwed(from, to, player);
  } catch (const DeviceFault& fault) {
    if (fault.trouble != DeviceTrouble::InUse) throw;  // else that game asks for it
  }
}

}  // namespace

Path Of(const WorldSettings& settings) {
  if (std::string folder = settings.ArgumentAfter("-data"); !folder.empty()) return folder;
  if (settings.HasArgument("-backend")) return OfSharedBackend(settings);
  std::string address = Address(settings);
  if (address.empty()) return UsualFolder(settings);
  std::ranges::replace_if(
      address, [](char c) { return !std::isalnum(uint8_t(c)) && c != '.' && c != '-'; }, '_');
  return UsualFolder(settings) / "at" / address;
}

Path OfSharedBackend(const WorldSettings& settings) { return UsualFolder(settings) / "shared"; }

// An id or key that is there stays, since an account hangs on it. A key belongs to its id.
void KeepDevice(const WorldSettings& settings) {
  if (settings.HasArgument("-data") || settings.HasArgument("-backend")) return;
  const Path folder = Of(settings);
  auto complete = [&](const Path& other) {
    const Text id = DeviceIn(folder), theirs = DeviceIn(other), key = KeyIn(other);
    if (theirs.IsEmpty() || (!id.IsEmpty() && id != theirs)) return;
    Files::MakeFolder(folder);
    if (IdIn(folder, kDeviceId).IsEmpty()) Files::WriteText(folder / kDeviceId, theirs);
    if (key.IsEmpty() || !KeyIn(folder).IsEmpty()) return;
    for (const char* file : kKeys) Files::WriteText(folder / file, key);
  };
  for (const Path& other : Forerunners(settings)) Guard("the device's id", [&] { complete(other); });
}

void GoOn(const WorldSettings& settings) {
  const Path folder = Of(settings), usual = UsualFolder(settings);
  const bool isNew = !Has(folder, kPreferences);
  const Value::Object own = ReadPreferences(folder);
  if (settings.HasArgument("-data") || (!isNew && (folder == usual || own.IsEmpty()))) return;
  const Text player = Find(own, kPlayer);
  auto isAhead = [&](const Path& other) {
    const Value::Object theirs = ReadPreferences(other);
    if (isNew) return !theirs.IsEmpty();
    return !player.IsEmpty() && Find(theirs, kPlayer) == player && LastUse(other) > LastUse(folder) &&
           PasswordIn(other) == PasswordIn(folder);
  };
  Guard("what was kept at another address", [&] {
    const std::vector<Path> others = isNew ? Forerunners(settings) : OtherFriends(settings);
    if (auto latest = std::ranges::find_if(others, isAhead); latest != others.end()) CopyPlayer(*latest, folder);
    if (folder == usual) return;  // the player's own backend owes nobody else
    for (const Path& other : OtherFriends(settings)) MoveOwedUnlessInUse(other, folder, player);
    if (isNew && IsOfFriend(usual, Address(settings)))
      MoveOwedUnlessInUse(usual, folder, Find(ReadPreferences(usual), kPlayer));
    if (Has(folder, kPreferences))
      last_write_time(folder / kPreferences, std::filesystem::file_time_type::clock::now());
  });
}

void TakeSharedStore(const WorldSettings& settings) {
  if (settings.HasArgument("-data")) return;
  const Path usual = UsualFolder(settings);
  tessel::SharedStoreOwner owner;
  Guard("the host's device", [&] {
    owner.deviceId = DeviceIn(usual);
    const Value::Object preferences = ReadPreferences(usual);
    owner.playerId = Find(preferences, kPlayer);
    if (owner.playerId.IsEmpty()) owner.playerId = Find(preferences, kSignedOut);
    if (const Text key = KeyIn(usual); !key.IsEmpty()) owner.key = Signature::PublicHalf(key);
  });
  tessel::TakeSharedStore(usual, owner);
}

}  // namespace game::DataFolders
