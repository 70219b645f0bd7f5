/*
 * Defines the ids and keys by which items, modes, leaderboards and title data are known, and
 * declares the lists and conversions built on them. Single words are compile-time string views,
 * usable anywhere, even during startup. Lists are declared extern and filled in GD.cpp when the
 * program starts, so initializers in other source files can't rely on them. Since the words are
 * matched by their text, a changed value has to change for everyone who stores or sends it, while
 * a constant's name is free.
 */
#pragma once

#include "engine/base/List.h"
#include "engine/base/Text.h"
#include "foundation/core/Engine.h"
#include "models/Currency.h"

namespace game {

// Enough to declare ToTheoretical, but whoever calls it needs the full type from
// TheoreticalItem.h.
struct TheoreticalItem;

// The words that phone, match server and backend share: ids of all items and modes, and the keys of the title data.
namespace GD {

namespace CONST {
inline constexpr int MAX_HERO_LVL = 9;
// Written out, not computed from the line above, so both have to change together.
inline constexpr int MAX_HERO_LVL_PLUS_ONE = 10;
}  // namespace CONST

namespace Currency {
// This namespace hides the enum of the same name inside GD, where the enum is reached as
// game::Currency.
inline constexpr std::string_view CO = "CO", GE = "GE", KE = "KE";
}

namespace StoreShelves {
inline constexpr std::string_view DAILY_ITEMS = "DAILY_ITEMS", BOOSTER = "BOOSTER", CHESTS = "CHESTS", GEMS = "GEMS",
                                  COINS = "COINS", SPECIAL_PACK = "SPECIAL_PACK";
}

namespace Chests {
inline constexpr std::string_view CARDBOARD = "c_cardboard", WOODEN = "c_wooden", STEEL = "c_steel",
                                  GOLDEN = "c_golden";
}

namespace Boosters {
inline constexpr std::string_view KEY_DOUBLER_BOOSTER = "b_key_doubler", PREMIUM_BATTLE_PASS = "b_premium_battle_pass";
}

// Of the gates on the trophy road.
namespace Prefix {
// Each ends in its underscore, so the name can follow directly: "unlockable_" and "missions" make
// the id in Unlockables.
inline constexpr std::string_view UNLOCKABLE = "unlockable_", GAME_EVENT = "game_event_", ABILITY = "ability_";
}

namespace Unlockables {
inline constexpr std::string_view Missions = "unlockable_missions";
}

namespace Statistics {
// Contains a space and capitals, unlike the other keys here, and has to be kept exactly so.
inline constexpr std::string_view TOTAL_TROPHIES = "Total Trophies";
}

namespace ItemClass {
// ExtractFromId returns one of these, so a new class also needs its prefix in the table there.
inline constexpr std::string_view CURRENCY = "currency", CARD = "card", HERO = "hero", CHEST = "chest",
                                  BOOSTER = "booster", EMOTE = "emote", SKIN = "skin";
Text ExtractFromId(const Text& itemId);  // absent for an unknown kind of id
}  // namespace ItemClass

namespace Leaderboards {
// "global" is also the beginning of the daily and MVP types, so a type has to be compared whole
// and not by its start.
inline constexpr std::string_view TYPE_GLOBAL = "global", TYPE_LOCAL = "local", TYPE_GLOBAL_DAILY = "global:daily",
                                  TYPE_GLOBAL_MVP = "global:mvp";
// Holds the four types above; a new one has to be added to the definition too.
extern const List<Text> TYPES;
// Parts of an entry's description.
inline constexpr std::string_view DESCR_NAME = "name", DESCR_AVATAR = "avatar", DESCR_COUNTRY_CODE = "cc";
extern const Set<Text> DESCRIPTION_KEYS;
}  // namespace Leaderboards

namespace Modes {
inline constexpr std::string_view BRAWL = "brawl", CHICKEN = "chicken", CROWN = "crown", RACE = "race",
                                  FOOTBALL = "football";
// Holds the five modes above, in the same order.
extern const List<Text> IDs;
}  // namespace Modes

namespace RagdollActions {
// The text can differ from the constant's name, as with ACTION_THROW and "throw_objects".
inline constexpr std::string_view ACTION_DOUBLE_JUMP = "double_jump", ACTION_JUMP_KICK = "jump_kick",
                                  ACTION_THROW = "throw_objects", ACTION_POWER_PUNCH = "power_punch",
                                  ACTION_REVIVE_TEAMMATES = "revive_teammates";
extern const List<Text> ALL;
}  // namespace RagdollActions

namespace TitleDataKey {
inline constexpr std::string_view TITLE_SETTINGS = "title_settings";
inline constexpr std::string_view SETTINGS_ADS = "settings_ads";
inline constexpr std::string_view SETTINGS_ANALYTICS = "settings_analytics";
inline constexpr std::string_view SETTINGS_LEADERBOARDS = "settings_leaderboards";
inline constexpr std::string_view SETTINGS_PROGRESS = "settings_progress";
inline constexpr std::string_view SETTINGS_VERSION = "settings_version";
inline constexpr std::string_view SETTINGS_VOICE_CHAT = "settings_voice_chat";
inline constexpr std::string_view SETTINGS_ROOM = "settings_room";
inline constexpr std::string_view SETTINGS_OFFERS = "settings_offers";
inline constexpr std::string_view SETTINGS_OTHER = "settings_other";
inline constexpr std::string_view PING_SETTINGS = "ping_settings";
inline constexpr std::string_view BATTLE_PASS_SEASONS = "battle_pass_seasons";
inline constexpr std::string_view TROPHY_ROAD = "trophy_road";
inline constexpr std::string_view PRICE_BOOK = "price_book";
inline constexpr std::string_view MISSIONS = "missions";
inline constexpr std::string_view MODE_SETTINGS = "mode_settings";
inline constexpr std::string_view SCENE_SETTINGS = "scene_settings";
inline constexpr std::string_view SERVER_SETTINGS = "server_settings";
inline constexpr std::string_view REMOTE_ACTIONS = "remote_actions";
inline constexpr std::string_view REMOTE_SETTINGS = "remote_settings";
inline constexpr std::string_view SPECIAL_OFFERS = "special_offers";
inline constexpr std::string_view DROP_BUCKET_SOURCES = "drop_bucket_sources";
inline constexpr std::string_view BACKEND_SETTINGS = "backend_settings";
// Not the words of StoreShelves: the shelf is "BOOSTER", while the key is "shop_boosters".
inline constexpr std::string_view SHOP_DAILY_ITEMS = "shop_daily_items";
inline constexpr std::string_view SHOP_BOOSTERS = "shop_boosters";
inline constexpr std::string_view SHOP_CHESTS = "shop_chests";
inline constexpr std::string_view SHOP_GEMS = "shop_gems";
inline constexpr std::string_view SHOP_COINS = "shop_coins";
// The ad placement for the wheel has the same text but is a separate entry in AD_PLACEMENTS, so
// changing one leaves the other as it is.
inline constexpr std::string_view WHEELSPIN = "wheelspin";
inline constexpr std::string_view PRECALCULATED_CHEST_REWARDS = "precalculated_chest_rewards";
}  // namespace TitleDataKey

// Inventories and menus list items in this order.
namespace IDs {
// Begins with none of the item prefixes, so ExtractFromId finds no class for it.
inline constexpr std::string_view BATTLEPASS = "battlepass";
extern const List<Text> CURRENCY_IDS, STORE_CURRENCY_IDS;
// Only heroes are written out by hand; the cards are derived from them, so an index found in one
// list is valid in the other.
extern const List<Text> HERO_IDS, CARD_IDS;  // each hero's card at the hero's place
extern const List<Text> CHEST_IDS, BOOSTER_IDS, EMOTE_IDS, UNLOCKABLE_IDS;
extern const List<Text> BOUNDLE_LAYOUT_IDS;  // how a special pack can be laid out in the shop
extern const List<Text> AD_PLACEMENTS;
// Every id here begins with "s_", by which ExtractFromId recognizes a skin.
extern const List<Text> SKIN_GLASSES_IDS, SKIN_HATS_IDS, SKIN_MASKS_IDS, SKIN_MUSTACHE_IDS, SKIN_OTHER_IDS;
// A function, because the joined list is made on first use. The reference stays valid until the
// program ends.
const List<Text>& SKIN_IDS();  // all of these, sorted
}  // namespace IDs

// An absent id gives an absent result, in both directions.
Text CardOfHero(const Text& heroId);  // "card_panda" for "h_panda"
Text HeroOfCard(const Text& cardId);  // and back

// An absent or mistyped id can't be told from real coins afterwards, so check it beforehand where
// that matters.
game::Currency CurrencyFromString(const Text& id);  // coins for anything unknown
Text ToCurrencyString(StoreCurrency target);        // absent for what is neither coins nor gems
StoreCurrency ToStoreCurrency(game::Currency target);
TheoreticalItem ToTheoretical(game::Currency target, int amount);

}  // namespace GD
}  // namespace game
