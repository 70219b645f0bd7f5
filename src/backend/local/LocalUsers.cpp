/*
 * Loads each player from his JSON file into a map at the start and hands out pointers into it, so
 * callers change the records in place. A change lasts only after Save; TakeBack returns the record
 * to the text that was stored last. Both look the entry up by the user's id, which must therefore
 * stay as Create set it.
 */
#include "backend/local/LocalUsers.h"

#include "engine/base/Json.h"
#include "foundation/math/Convert.h"
#include "foundation/math/RandomGenerator.h"

namespace game::tessel {

REGISTER(LocalUser);

LocalUsers::LocalUsers(Files::Path folder) : m_Folder(std::move(folder)) {
  std::filesystem::create_directories(Files::DataFolder() / m_Folder);
  for (const Files::Entry& file : Files::List(m_Folder))
    Guard("a player's file, " + file.name.Str(), [&] {
      std::string saved = Files::ReadText(m_Folder / file.name.Str()).Str();
      auto user = FromJson<LocalUser>(saved);
      std::string id = user.Id().Str();
      m_Users.emplace(id, Entry{std::move(user), std::move(saved)});
    });
}

LocalUser* LocalUsers::Find(const Text& id) {
  auto found = m_Users.find(id.View());
  return found == m_Users.end() ? nullptr : &found->second.user;
}

LocalUser* LocalUsers::FindBy(Text UserAccountInfo::*identity, const Text& value) {
  // An empty value finds nobody, or it would match a player whose own field is empty.
  for (auto& [id, entry] : m_Users)
    if (!value.IsEmpty() && *entry.user.account.*identity == value) return &entry.user;
  return nullptr;
}

LocalUser& LocalUsers::Create() {
  Text id;
  do id = RandomGenerator::RandomString(12, Convert::ALPHABET_62);
  while (Find(id));
  LocalUser& user = m_Users[id.Str()].user;
  user.account->id = user.data->id = user.inventory->id = id;
  return user;
}

std::vector<LocalUser*> LocalUsers::All() {
  std::vector<LocalUser*> all;
  for (auto& [id, entry] : m_Users) all.push_back(&entry.user);
  return all;
}

void LocalUsers::Save(LocalUser& user) {
  Entry& entry = m_Users.at(user.Id().Str());
  std::string text = ToJson(user).Str();
  if (text == entry.saved) return;
  // The write comes before the new text is kept: if it throws, TakeBack still has the former one.
  Files::WriteText(m_Folder / (user.Id().Str() + ".json"), text);
  entry.saved = std::move(text);
}

void LocalUsers::TakeBack(LocalUser& user) {
  Entry& entry = m_Users.at(user.Id().Str());
  // A player who was never saved has no text to return to, so he is erased, and references to him
  // end here.
  if (entry.saved.empty()) return void(m_Users.erase(user.Id().Str()));
  user = FromJson<LocalUser>(entry.saved);
}

}  // namespace game::tessel
