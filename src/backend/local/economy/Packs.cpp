#include "backend/local/economy/Belongings.h"
#include "backend/local/economy/Drops.h"
#include "backend/local/economy/Shop.h"
#include "foundation/time/Time.h"
#include "models/SpecialOffers.h"

namespace game::tessel {
namespace {

using OfferedPack = TemporaryContainer<Shared<SpecialStorefrontPack>>;

// Absent where a bucket that is sure to give something doesn't: the price was made for all of them.
Shared<SpecialStorefrontPack> Generate(const Rules& rules, const LocalUser& user,
                                       const SpecialStorefrontPackGenerator& generator) {
  auto pack = Shared<SpecialStorefrontPack>::Make();
  generator.CopyTo(*pack);
  for (const DropBucket& bucket : generator.buckets) {
    LocalUser::Items drawn = Draw(rules, *user.inventory, {bucket});
    if (drawn.IsEmpty() && bucket.chance >= 1) return nullptr;
    pack->items.Append(drawn);
  }
  return pack;
}

Shared<SpecialStorefrontPack> PackOf(const Rules& rules, const LocalUser& user, const SpecialOffers& offers, int id) {
  if (auto generator = offers.generators.Find([&](const auto& found) { return found.storeId == id; }))
    return Generate(rules, user, *generator);
  auto pack = offers.specialPacks.Find([&](const auto& found) { return found->storeId == id; });
  if (!pack) return nullptr;
  for (const Shared<TheoreticalItem>& item : (*pack)->items) item->itemClass = GD::ItemClass::ExtractFromId(item->id);
  return *pack;
}

// The first, as luck has it, that the player has a use for.
Shared<SpecialStorefrontPack> Choose(const Rules& rules, const LocalUser& user, const SpecialOffers& offers,
                                     RandomIntDrop choice) {
  for (int left = choice.Count(); left > 0; --left)
    if (auto pack = PackOf(rules, user, offers, choice.DropAndRemove()); pack && IsWanted(user, *pack)) return pack;
  return nullptr;
}

// Each offer has one pack in the shop at a time.
void Offer(const Rules& rules, LocalUser& user, const SpecialOffers& offers, const UserOffer& offer, int64_t until) {
  if (user.packs.Find([&](const Shared<OfferedPack>& held) { return offer.drops.Contains(held->item->storeId); }))
    return;
  Shared<SpecialStorefrontPack> pack = Choose(rules, user, offers, offer);
  if (!pack) return;
  user.packs.Add(Shared<OfferedPack>::Make(pack, until));
  user.data->latestPurchases.RemoveIf([&](const auto& record) { return record->storeId == pack->storeId; });
}

int64_t EndOf(const UserPersonalOffer& offer, int64_t now) {
  return now + int64_t(offer.durationHours * 3'600) * 1'000;
}

// Of a pack that is offered now. What the offers don't name any more lasts as long as it was promised.
int64_t LatestEnd(const SpecialOffers& offers, int storeId, int64_t now) {
  int64_t latest = 0;
  for (const UserPersonalOffer& offer : offers.personalOffers)
    if (offer.drops.Contains(storeId)) latest = std::max(latest, EndOf(offer, now));
  for (const UserStaticOffer& offer : offers.staticOffers)
    if (offer.drops.Contains(storeId)) latest = std::max(latest, offer.endUtc);
  return latest > 0 ? latest : INT64_MAX;
}

}  // namespace

bool IsWanted(const LocalUser& user, const SpecialStorefrontPack& pack) {
  return (int(pack.flags) & int(StorePackFlags::OfferWhenNonUnique)) ||
         !Belongings::HasOneOf(*user.inventory, pack.items);
}

void RestockPacks(const Rules& rules, LocalUser& user) {
  int64_t now = Time::UtcNow();
  // A pack that he has bought is shown as that; of any other he may have got the hero or the clothes elsewhere.
  int unwanted = user.packs.RemoveIf([&](const Shared<OfferedPack>& held) {
    return !IsWanted(user, *held->item) && !IsCoolingDown(*user.data, *held->item);
  });
  if (unwanted == 0 && !IsOver(now, user.nextPacksUtc, EndOfDay(now + kSetBack))) return;
  auto offers = rules.Title<SpecialOffers>(GD::TitleDataKey::SPECIAL_OFFERS);
  user.packs.RemoveIf([&](const Shared<OfferedPack>& held) {
    return IsOver(now, held->validUntil, LatestEnd(offers, held->item->storeId, now + kSetBack));
  });
  std::ranges::sort(offers.personalOffers, {}, &UserOffer::order);
  for (const UserPersonalOffer& offer : offers.personalOffers)
    if (user.packs.Count() < rules.offers.maxPersonalOffersInShop) Offer(rules, user, offers, offer, EndOf(offer, now));
  int most = user.packs.Count() + rules.offers.maxStaticOffersInShop;
  for (const UserStaticOffer& offer : offers.staticOffers)
    if (user.packs.Count() < most && offer.startUtc <= now && now < offer.endUtc)
      Offer(rules, user, offers, offer, offer.endUtc);

  user.nextPacksUtc = EndOfDay(now);
  auto& offered = user.data->playerStoreInfo->specialOffers = Fresh;
  for (const Shared<OfferedPack>& held : user.packs) {
    offered.Add(Shared<TemporaryContainer<int>>::Make(held->item->storeId, held->validUntil));
    user.nextPacksUtc = std::min(user.nextPacksUtc, held->validUntil);
  }
}

}  // namespace game::tessel
