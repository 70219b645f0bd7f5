/*
 * Describes the shop's stock and its prices. ShopStorefront holds shelves of StorefrontItems,
 * special packs and the battle pass, and all three kinds of goods can be handled as IStoreItem. A
 * StorefrontItem takes its price from the PriceBook, while packs and the battle pass bring their
 * own and ignore the book. TemporaryContainer adds the time until which a shelf, a pack or the
 * price book stands.
 */
#pragma once

#include "models/Fresh.h"
#include "models/TemporaryContainer.h"
#include "models/TheoreticalItem.h"

namespace game {

// The prices are for one piece; StorefrontItem multiplies them by its amount.
struct PriceEntry {
  DESCRIBED(PriceEntry)
  KEY(0, id, Text);
  KEY(1, CO, float) = -1;  // -1: not sold for this
  KEY(2, GE, float) = -1;
  KEY(3, RM, float) = -1;

  float GetPrice(StoreCurrency curr, float discount) const;
};

struct PriceBook {
  DESCRIBED(PriceBook)
  KEY(0, defaultPrices, List<Shared<PriceEntry>>) = Fresh;

  // Writes price in either case; it is negative when the result is false. Of several entries with
  // the same id the first counts.
  bool GetPrice(const Text& itemId, StoreCurrency currency, float& price, float discount) const;  // whether it is sold
};

// Whatever the shop sells.
class IStoreItem {
 public:
  virtual ~IStoreItem() = default;
  virtual Text Id() const = 0;
  virtual int StoreId() const = 0;
  virtual StoreCurrency Currency() const = 0;
  virtual float Discount() const = 0;
  virtual int64_t Cooldown() const = 0;
  // For the whole amount, with any discount already taken off.
  virtual float GetPrice(const PriceBook* priceBook) const = 0;  // -1: not sold
};

// Three pieces at 10 each with a discount of 0.25 cost 22.5.
struct StorefrontItem : TheoreticalItem, IStoreItem {
  DESCRIBED(StorefrontItem, TheoreticalItem)
  KEY(10, storeId, int) = 0;  // what a purchase names
  KEY(11, cooldown, int64_t) = 0;
  KEY(12, storeCurrency, StoreCurrency) = StoreCurrency::CO;
  KEY(13, discount, float) = 0;  // 0.25: a quarter off

  Text Id() const override { return id; }
  int StoreId() const override { return storeId; }
  StoreCurrency Currency() const override { return storeCurrency; }
  float Discount() const override { return discount; }
  int64_t Cooldown() const override { return cooldown; }
  float GetPrice(const PriceBook* book) const override;
};

// Its id, store id, discount and cooldown are fixed, so only the currency and the price are
// described.
struct BattlePassItem : IStoreItem {
  DESCRIBED(BattlePassItem)
  KEY(0, storeCurrency, StoreCurrency) = StoreCurrency::CO;
  KEY(1, price, float) = 0;

  Text Id() const override { return GD::IDs::BATTLEPASS; }
  int StoreId() const override { return -8; }
  StoreCurrency Currency() const override { return storeCurrency; }
  float Discount() const override { return 0; }
  int64_t Cooldown() const override { return 0; }
  float GetPrice(const PriceBook*) const override { return price; }
};

// Each value but None is a single bit, so flags can be combined: HidePrice and HideInfoButton
// together are 34816. A new one needs a free power of two.
enum class StorePackFlags {
  None = 0,
  OfferWhenNonUnique = 2,
  HidePrice = 2048,
  HideUndiscountedPrice = 4096,
  HideDiscountValue = 8192,
  HideThumbnail = 16384,
  HideInfoButton = 32768,
  HideTryButton = 65536,
  HideFromPopUps = 8388608
};
ENUM_NAMES(StorePackFlags, None, OfferWhenNonUnique, HidePrice, HideUndiscountedPrice, HideDiscountValue, HideThumbnail,
           HideInfoButton, HideTryButton, HideFromPopUps)

struct SpecialStorefrontPackProperties {
  // What a finished pack and its generator have in common. Number 9 is left out because
  // SpecialStorefrontPack uses it for its items.
  DESCRIBED(SpecialStorefrontPackProperties)
  KEY(1, name, Text);
  KEY(11, localizedTitleKey, Text);
  KEY(2, layoutId, Text) = GD::IDs::BOUNDLE_LAYOUT_IDS.First();
  KEY(3, cooldown, int64_t) = 0;
  KEY(4, storeCurrency, StoreCurrency) = StoreCurrency::CO;
  KEY(5, discount, float) = 0;
  // What the buyer pays: a pack's GetPrice returns it as it is. With a price of 9 and a discount
  // of 0.25 it stays 9.
  KEY(6, price, float) = 0;
  KEY(7, storeId, int) = 0;
  KEY(8, imageUrl, Text);
  KEY(12, thumbUrl, Text);
  KEY(10, flags, StorePackFlags) = StorePackFlags::None;

  template <class T>
  T& CopyTo(T& target) const {
    // The cast selects the assignment of this base, so whatever T adds, such as the items of a
    // pack, keeps its value. T has to derive from this struct.
    static_cast<SpecialStorefrontPackProperties&>(target) = *this;
    return target;
  }
};

struct SpecialStorefrontPack : SpecialStorefrontPackProperties, IStoreItem {
  DESCRIBED(SpecialStorefrontPack, SpecialStorefrontPackProperties)
  KEY(9, items, List<Shared<TheoreticalItem>>) = Fresh;

  Text Id() const override { return "special_pack"; }
  int StoreId() const override { return storeId; }
  StoreCurrency Currency() const override { return storeCurrency; }
  float Discount() const override { return discount; }
  int64_t Cooldown() const override { return cooldown; }
  float GetPrice(const PriceBook*) const override { return price; }
};

using StoreShelf = TemporaryContainer<List<Shared<StorefrontItem>>>;

// What the player can buy at the moment.
struct ShopStorefront {
  DESCRIBED(ShopStorefront)
  KEY(0, priceBook, Shared<TemporaryContainer<Shared<PriceBook>>>) = decltype(priceBook)::Make(Fresh);
  // A shelf has one end time for all its items, whereas each special pack has its own.
  KEY(1, dailyItems, Shared<StoreShelf>) = Shared<StoreShelf>::Make(Fresh);
  KEY(2, chests, Shared<StoreShelf>) = Shared<StoreShelf>::Make(Fresh);
  KEY(3, gems, Shared<StoreShelf>) = Shared<StoreShelf>::Make(Fresh);
  KEY(4, coins, Shared<StoreShelf>) = Shared<StoreShelf>::Make(Fresh);
  KEY(5, boosters, Shared<StoreShelf>) = Shared<StoreShelf>::Make(Fresh);
  KEY(6, specialPacks, List<Shared<TemporaryContainer<Shared<SpecialStorefrontPack>>>>) = Fresh;
  KEY(7, battlePass, Shared<BattlePassItem>);

  // When nothing matches, item is set to null, so its former value is lost.
  bool TryFind(int storeId, Shared<IStoreItem>& item) const;  // anything but the battle pass
};

}  // namespace game
