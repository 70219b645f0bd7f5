/*
 * Decides when a backend command may run, counts its runs on the device and turns commands into
 * JSON and back. Execute checks the time, then the count, stores the new count in Preferences and
 * only then calls the kind's Invoke. The converter finds the kind in the Types table, by name when
 * reading and by the object's exact type when writing.
 */
#include "online/remote/RemoteAction.h"

#include "engine/storage/Preferences.h"
#include "engine/storage/Sha1.h"
#include "online/data/TesselTime.h"
#include "online/remote/RemoteActionKinds.h"

namespace game {

REGISTER(RemoteAction);
REGISTER(RemoteActionJsonConverter);

// The backend makes up the ids, so they have names of their own among all that the game keeps, and no long ones.
static Text CountKeyOf(const Text& hashId) {
  // Ids of up to 200 go into the key as they are, longer ones as their hash. Counts are found
  // again only through this key, so a change to it would start them all anew.
  constexpr int kLongest = 200;
  return "remote_action_" + (hashId.Size() > kLongest ? Sha1(hashId) : hashId);
}

// With the default utc of 0 a command is due at once. Times equal to the server's are not yet due.
bool RemoteAction::ReadyForExecution() const { return utc < TesselTime::ServerUtc(); }

bool RemoteAction::Execute() {
  if (!ReadyForExecution()) return false;
  // Without a hashId there is nothing to count under, so a limit then has no effect.
  if (executionCountLimit > 0 && HasHashId()) {
    if (ExecutionCount() >= executionCountLimit) return false;
    SetExecutionCount(ExecutionCount() + 1);  // first: it may fail, or end the game
  }
  Invoke();
  return true;
}

int RemoteAction::ExecutionCount() const {
  if (!HasHashId()) return 0;
  // A number stored under the bare hashId serves as the default until SetExecutionCount first
  // writes the prefixed key. With 2 there and a limit of 3, the command runs once more, 3 is
  // stored, and the next try returns false.
  const int ofEarlierVersions = Preferences::GetInt(hashId);
  return Preferences::GetInt(CountKeyOf(hashId), ofEarlierVersions);
}

void RemoteAction::SetExecutionCount(int count) {
  if (!HasHashId()) return Log::Error("Unable to set execution coun, no hashId provided");
  Preferences::SetInt(CountKeyOf(hashId), count);
}

// ---- JSON

namespace {

// One row for each kind that JSON can name. The functions are plain pointers, so the lambdas given
// to them must capture nothing.
struct Kind {
  const char* name;
  const std::type_info& type;
  Shared<RemoteAction> (*read)(const Value& tree, JsonReader& reader);
  Text (*write)(const RemoteAction& action);
};

template <class T>
Kind KindOf(const char* name) {
  auto read = [](const Value& tree, JsonReader& reader) -> Shared<RemoteAction> {
    auto action = Shared<T>::Make();
    reader.ReadMembers(ClassOf<T>(), action.Get(), tree);
    return action;
  };
  // The cast relies on WriteJson, which calls write only after it has matched the type.
  return {name, typeid(T), read, [](const RemoteAction& action) { return ToJson(static_cast<const T&>(action)); }};
}

// A new kind of command needs a row here, or it can be neither read nor written.
const Kind Types[] = {KindOf<EmptyAction>("Empty"),
                      KindOf<RepeatingAction>("Repeating"),
                      KindOf<ArrayOfActions>("Array"),
                      KindOf<ApplicationQuitAction>("ApplicationQuit"),
                      KindOf<OpenUrlAction>("OpenUrl"),
                      KindOf<UIPopUpAction>("UIPopUp"),
                      KindOf<RewardItemsLocallyAction>("RewardItemsLocally"),
                      KindOf<FetchRemoteActionsAction>("FetchRemoteActions"),
                      KindOf<LogFirebaseEventAction>("LogFirebaseEvent")};

}  // namespace

void RemoteActionJsonConverter::ReadJson(const Value& tree, JsonReader& reader) {
  // Cleared first, so that a null or an unknown kind doesn't leave an earlier command in place.
  command = nullptr;
  if (tree.IsNull()) return;
  Text name = tree["Type"].ToText();
  for (const Kind& kind : Types)
    if (name == kind.name) command = kind.read(tree, reader);
  if (!command) Log::Error("The type descriptor is not defined in Dictionary [" + name + "]");
}

void RemoteActionJsonConverter::WriteJson(std::string& out) const {
  const RemoteAction* action = command.Get();
  for (const Kind& kind : Types) {
    // Compares the exact type: a class derived from a listed kind doesn't match it and is written
    // as null.
    if (!action || typeid(*action) != kind.type) continue;
    // Drops the opening brace of the object's own JSON and puts the type in front: {"url":"x"}
    // becomes {"Type":"OpenUrl","url":"x"}.
    out += R"({"Type":")" + std::string(kind.name) + R"(",)" + kind.write(*action).Str().substr(1);
    return;
  }
  out += "null";
}

}  // namespace game
