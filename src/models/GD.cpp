/*
 * Fills the shared id lists and converts between ids, item classes and currency types. The lists
 * are built at startup from top to bottom, and some are made from others: cards from heroes, and
 * all skins from the five skin groups. The conversions work on the text of an id, by its prefix or
 * by comparing it whole, and answer unknown input with a default or an absent text instead of an
 * error.
 */
#include "models/GD.h"

#include "models/TheoreticalItem.h"

namespace game::GD {

const List<Text> Leaderboards::TYPES = {TYPE_GLOBAL, TYPE_LOCAL, TYPE_GLOBAL_DAILY, TYPE_GLOBAL_MVP};
const Set<Text> Leaderboards::DESCRIPTION_KEYS = {DESCR_NAME, DESCR_AVATAR, DESCR_COUNTRY_CODE};
const List<Text> Modes::IDs = {BRAWL, CHICKEN, CROWN, RACE, FOOTBALL};
const List<Text> RagdollActions::ALL = {ACTION_DOUBLE_JUMP, ACTION_JUMP_KICK, ACTION_THROW, ACTION_POWER_PUNCH,
                                        ACTION_REVIVE_TEAMMATES};

namespace {

// Cuts off the first characters by count, without comparing them, so the caller must pass the
// right kind of id. An absent id stays absent.
Text Replace(const Text& id, size_t prefix, std::string_view other) {
  // The minimum keeps substr in range for an id shorter than its prefix, where it would otherwise
  // throw: "h" with a prefix of 2 leaves nothing.
  return id.IsAbsent() ? Text() : other + Text(id.View().substr(std::min(prefix, id.Str().size())));
}

}  // namespace

// The 2 is the length of "h_", and the 5 below that of "card_". A changed prefix needs its number
// changed as well.
Text CardOfHero(const Text& heroId) { return Replace(heroId, 2, "card_"); }
Text HeroOfCard(const Text& cardId) { return Replace(cardId, 5, "h_"); }

namespace IDs {

static List<Text> Words(const Text& text) { return List<Text>(text.Split(' ')); }

const List<Text> CURRENCY_IDS = Words("CO GE KE");
// Places equal the enum's values, from CO at 0 to AD at 3. None is left out.
const List<Text> STORE_CURRENCY_IDS = Words("CO GE RM AD");
// Adjacent literals are joined with nothing between them, so every piece but the last must end in
// a space, or two ids would merge into one. This goes for the other long lists as well.
const List<Text> HERO_IDS = Words(
    "h_bulldog h_bunny h_turtle h_chameleon h_ginger_cat h_grumpy_cat h_jaguar h_panda h_penguin h_racoon "
    "h_kangaroo h_wolf h_dragon h_gorilla h_shark h_axolotl h_shaman h_bomber_bot h_alien");
// Has to stay below HERO_IDS, since variables in one source file are initialized in the order of
// their definitions. A new hero gets its card here without further work.
const List<Text> CARD_IDS = [] {
  List<Text> ids;
  for (const Text& hero : HERO_IDS) ids.Add(CardOfHero(hero));
  return ids;
}();
// The same ids as the constants in Chests; a new chest has to be added in both places.
const List<Text> CHEST_IDS = Words("c_cardboard c_wooden c_steel c_golden");
const List<Text> BOOSTER_IDS = Words("b_key_doubler b_premium_battle_pass");
const List<Text> EMOTE_IDS = Words(
    "e_clown_face e_cowboy_hat e_exploding_head e_face_blowing_a_kiss e_face_screaming_in_fear e_face_vomiting "
    "e_face_with_head_bandage e_face_with_medical_mask e_face_with_monocle e_face_with_open_mouth "
    "e_face_with_raised_eyebrow e_face_with_rolling_eyes e_face_with_steam_from_nose "
    "e_face_with_symbols_on_mouth e_face_with_tears e_face_with_thermometer e_face_with_tongue "
    "e_face_without_mouth e_flexed_biceps e_flushed_face e_frowning_face e_grimacing_face "
    "e_grinning_cat_face_with_smiling_eyes e_grinning_face e_grinning_face_with_smiling_eyes "
    "e_loudly_crying_face e_nauseated_face e_nerd_face e_neutral_face e_pouting_cat_face e_pouting_face "
    "e_rolling_on_the_floor e_sad_but_relieved_face e_shaka_hand e_shushing_face e_sleeping_face "
    "e_slightly_smiling_face e_smiling_cat_face_with_heart_eyes e_smiling_face_with_heart_eyes "
    "e_smiling_face_with_horns e_smiling_face_with_sunglasses e_smirking_face e_thinking_face e_tired_face "
    "e_unamused_face e_upside_down_face e_weary_cat_face e_weary_face e_winking_face e_zany_face "
    "e_zipper_mouth_face");
const List<Text> UNLOCKABLE_IDS = Words("unlockable_missions");
const List<Text> BOUNDLE_LAYOUT_IDS = Words("generic horizontal grid_2");
const List<Text> AD_PLACEMENTS = Words(
    "generate_daily_mission generate_weekly_mission reroll_mission refill_key_tokens chest_bonus match_bonus "
    "boost_battle_pass shop_daily_item_purchase shop_purchase wheelspin");
// A skin belongs in just one of the five groups, because SKIN_IDS joins them without removing
// duplicates.
const List<Text> SKIN_GLASSES_IDS = Words(
    "s_disguise_mask s_heart_sunglasses s_lady_sunglasses s_round_glasses s_shutter_shade_sun_glasses "
    "s_sleeping_eye_mask s_star_sunglasses s_sunglasses s_vintage_round_sunglasses s_zorvik_goggles");
const List<Text> SKIN_HATS_IDS = Words(
    "s_alien_headband s_arab_headdress s_archer_hat s_bandage_head_wrap s_barbarian_helmet s_baseball_helmet "
    "s_bear_hat s_bicycle_helmet s_black_cowboy_hat s_bunny_headband s_captain_hat s_chief_headdress "
    "s_chinese_conical_hat s_chinese_general_helm s_combat_helmet s_deer_ear s_rabbit_ear s_fbi_cap "
    "s_firefighter_helmet s_fluted_chef_hat s_football_helmet s_fur_hat s_gatsby_cap s_graduation_cap "
    "s_greek_helmet s_heart_headband s_jester_hat s_judge_wig s_laurel_crown s_leather_hat "
    "s_mexican_musician_hat s_motorcycle_helmet s_musketeer_hat s_native_american_hat s_nun_hat s_nurse_hat "
    "s_pharaoh_hat s_pickelhaube s_pink_sun_hat s_pirate_hat s_pope_hat s_princess_tiara s_reggae_cap "
    "s_roman_helmet s_safety_helmet s_samurai_helmet s_shark_hat s_spider_hat s_steampunk_hat s_thorn_crown "
    "s_top_hat s_umbrella_hat s_uncle_sam_hat s_unicorn_hat s_viking_helmet s_vintage_motorcycle s_winter_hat "
    "s_women_turban_hat");
const List<Text> SKIN_MASKS_IDS = Words(
    "s_bandana s_black_face_mask s_burglar_mask s_carnival_mask s_cat_mask s_chinese_opera_mask s_diving_mask "
    "s_eye_patch s_face_mask s_fancy_mask s_gas_mask s_japan_fox_mask s_japanese_demon_mask s_mask_hockey "
    "s_plague_mask s_rabbit_mask s_ski_goggles s_theater_happy_mask s_theater_sad_mask s_venetian_mask "
    "s_welding_mask s_white_surgical_mask s_wrestling_mask");
const List<Text> SKIN_MUSTACHE_IDS = Words(
    "s_mustache01 s_mustache02 s_mustache03 s_mustache04 s_mustache05 s_mustache06 s_mustache07 s_mustache08 "
    "s_mustache09 s_mustache10 s_mustache11");
const List<Text> SKIN_OTHER_IDS = Words(
    "s_backpack s_cape s_duck_ring s_flamingo_ring s_gift_bow s_hook_hand s_inflatable_pool_float_ring "
    "s_necktie s_skirt s_unicorn_ring");

const List<Text>& SKIN_IDS() {
  // Built by the first call and then kept, so later calls return the same list. The groups have to
  // be filled before that first call.
  static const List<Text> all = [] {
    List<Text> ids;
    for (const List<Text>* group :
         {&SKIN_GLASSES_IDS, &SKIN_HATS_IDS, &SKIN_MASKS_IDS, &SKIN_MUSTACHE_IDS, &SKIN_OTHER_IDS})
      ids.Append(*group);
    // Sorting mixes the groups: s_alien_headband, a hat, comes before s_disguise_mask, the first
    // of the glasses.
    std::sort(ids.begin(), ids.end());
    return ids;
  }();
  return all;
}

}  // namespace IDs

Text ItemClass::ExtractFromId(const Text& itemId) {
  // No prefix is the start of another, as "card_" has an a where "c_" has its underscore, so their
  // order doesn't matter. A new prefix should keep to this.
  static constexpr std::pair<std::string_view, std::string_view> kPrefixes[] = {
      {"card_", CARD}, {"h_", HERO}, {"c_", CHEST}, {"b_", BOOSTER}, {"e_", EMOTE}, {"s_", SKIN}};
  for (auto [prefix, itemClass] : kPrefixes)
    if (itemId.StartsWith(prefix)) return itemClass;
  // Currency ids have no prefix and are looked up whole. Others, such as "unlockable_missions",
  // end up absent.
  return IDs::CURRENCY_IDS.Contains(itemId) ? Text(CURRENCY) : Text();
}

game::Currency CurrencyFromString(const Text& id) {
  // Within GD, plain Currency is the namespace of id strings, so the enum has to be written
  // game::Currency.
  return id == Currency::KE ? game::Currency::KE : id == Currency::GE ? game::Currency::GE : game::Currency::CO;
}

Text ToCurrencyString(StoreCurrency target) {
  // The enumerators are spelled like the ids, so the name of the value serves as the id.
  return target == StoreCurrency::CO || target == StoreCurrency::GE ? EnumText(target) : Text();
}

StoreCurrency ToStoreCurrency(game::Currency target) {
  // StoreCurrency has no value for keys, so KE comes out as CO.
  return target == game::Currency::GE ? StoreCurrency::GE : StoreCurrency::CO;
}

TheoreticalItem ToTheoretical(game::Currency target, int amount) {
  // The class is given outright, as anything of this enum is a currency.
  return {EnumText(target), ItemClass::CURRENCY, amount};
}

}  // namespace game::GD
