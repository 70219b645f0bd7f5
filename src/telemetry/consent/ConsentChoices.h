#pragma once

#include "engine/base/Names.h"
#include "foundation/prefs/PersistentObject.h"
#include "foundation/prefs/PersistentValue.h"

namespace game {

// Required: the player's country asks for a consent, and he has not given it.
enum class ConsentStatus { Unknown, NotRequired, Required, Obtained };
ENUM_NAMES(ConsentStatus, Unknown, NotRequired, Required, Obtained)

// One bit for each advertising network.
enum class GDPROption : uint64_t {
  None = 0,
  All = 0xFFFFFFFF,
  Amazon = 1 << 1,
  Bid_Machine = 1 << 2,
  Chartboost = 1 << 3,
  Criteo = 1 << 4,
  DT_Exchange = 1 << 5,
  Hypr_MX = 1 << 6,
  InMobi = 1 << 7,
  Iron_Source = 1 << 8,
  Liftoff_Monetize = 1 << 9,
  LINE = 1 << 10,
  Maio = 1 << 11,
  Mintegral = 1 << 12,
  Mobile_Fuse = 1 << 13,
  my_Target = 1 << 14,
  Nend = 1 << 15,
  Ad_Colony = 1 << 16,
  Meta_Audience_Network = 1 << 17,
  Google_Ad_Manager = 1 << 18,
  Google_AdMob = 1 << 19,
  Applovin = 1 << 20,
  Ogury = 1 << 21,
  Pangle = 1 << 22,
  Smaato = 1 << 23,
  Tapjoy = 1 << 24,
  Kadra_Ads = 1 << 25,
  Verve = 1 << 26,
  Yahoo = 1 << 27,
  Yandex = 1 << 28,
};
ENUM_NAMES(GDPROption, None, All, Amazon, Bid_Machine, Chartboost, Criteo, DT_Exchange, Hypr_MX, InMobi, Iron_Source,
           Liftoff_Monetize, LINE, Maio, Mintegral, Mobile_Fuse, my_Target, Nend, Ad_Colony, Meta_Audience_Network,
           Google_Ad_Manager, Google_AdMob, Applovin, Ogury, Pangle, Smaato, Tapjoy, Kadra_Ads, Verve, Yahoo, Yandex)

// What the player has chosen, as the device keeps it. The forms write it, the advertisements read it.
struct ConsentChoices {
  static inline const PersistentInt Status{"pa_consent"};
  static inline const PersistentObject<uint64_t> Options{"gdpr_options", uint64_t(GDPROption::All)};

  static bool IsRequired() { return ConsentStatus(Status.Value()) == ConsentStatus::Required; }
  static bool Allows(GDPROption network) { return !IsRequired() || (Options.Value() & uint64_t(network)) != 0; }
};

}  // namespace game
