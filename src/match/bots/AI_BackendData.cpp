/*
 * Makes up, on the host, the backend data of a bot's record. Fetch builds a list of all heroes at
 * the same level, takes the record's own name or lets FreeName choose one, and hands both to
 * SetDataManually.
 */
#include "match/bots/AI_BackendData.h"

#include "engine/world/Random.h"
#include "foundation/core/Tools.h"
#include "match/rules/PlayerData.h"

namespace game {

REGISTER(AI_BackendData);

void AI_BackendData::Fetch() {
  if (!net::HostOnly()) return;
  const PlayerData& record = *Player();
  // A name equal to the ID counts as no name, and is replaced by a free one.
  bool isNamed = record.PlayerName() != record.PlayerID();  // a clone bears its owner's name
  auto heroes = List<Shared<InventoryHero>>::Empty();
  for (const Text& id : GD::IDs::HERO_IDS) {
    Shared<InventoryHero>& hero = heroes.Add(Shared<InventoryHero>::Make(id));
    hero->lvl = FakeHeroLvl;
    // The hero in play alone gets the trophies; the others have 0.
    hero->trophy = id == record.HeroId() ? FakeHeroTrophies : 0;
  }
  SetDataManually(isNamed ? record.PlayerName() : FreeName(), 0, 0, heroes);
}

// Names that spawned records bear are struck from the list before the draw; when none is left, the
// player ID serves as the name.
Text AI_BackendData::FreeName() const {
  auto isTaken = [](const Text& name) {
    return Tools::Exists(*Spawned,
                         [&](const PlayerBackendData& other) { return other.Player()->PlayerName() == name; });
  };
  auto free = List<Text>::Empty();
  for (const char* name : DisplayNames)
    if (!isTaken(name)) free.Add(name);
  return free.IsEmpty() ? Player()->PlayerID() : Tools::RandomElement(free);
}

// The size is fixed at 100: with fewer entries C++ would fill the rest with null pointers, which
// FreeName would take for names, and more wouldn't compile.
const char* const AI_BackendData::DisplayNames[100] = {
    "Wobbles",      "Sir Bonk",    "Pickle",      "Mochi",       "Captain Flop", "Noodle",      "Zippy",
    "Biscuit",      "Thunderpaw",  "Lola",        "Max Power",   "Turbo Snail",  "Pepper",      "Rocky",
    "Bubbles",      "Kiwi",        "Doc Tumble",  "Waffle",      "Ninja Nan",    "Sparky",      "Olive",
    "Big Tony",     "Tofu",        "Jelly Knees", "Milo",        "Banjo",        "Crash Kid",   "Peanut",
    "Luna",         "Old Boots",   "Gizmo",       "Marshmallow", "Bruno",        "Hop Hop",     "Ziggy",
    "Pudding",      "Iron Duck",   "Coco",        "Slapstick",   "Frida",        "Toast",       "Baron Bump",
    "Muffin",       "Rex",         "Lemon Lime",  "Scooter",     "Nacho",        "Wild Willy",  "Daisy",
    "Fisty Fred",   "Papaya",      "Tiny Tessa",  "Bonkers",     "Hazel",        "Dizzy Lizzy", "Otto",
    "Pancake",      "Fuzzy Bear",  "Rumble",      "Mango",       "Lady Luck",    "Spud",        "Comet",
    "Gummy",        "Uncle Bob",   "Ginger",      "Flip Flop",   "Rascal",       "Sushi Sam",   "Ivy",
    "Tornado Ted",  "Cookie",      "Bumble",      "Felix",       "Hot Sauce",    "Penny",       "Moose",
    "Jumping Jack", "Pixel",       "Sunny",       "Meatball",    "Quick Nick",   "Clover",      "Hiccup",
    "Dumpling",     "Loose Goose", "Yoyo",        "Freckles",    "Grandpa Gus",  "Acorn",       "Boomer",
    "Silly Billy",  "Rosie",       "Tango",       "Left Hook",   "Poppy",        "Churro",      "Wiggles",
    "Mad Marvin",   "Snowball"};

}  // namespace game
