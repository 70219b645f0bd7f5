/*
 * Links the player's account with other identities, such as Facebook, Game Center, Google Play
 * Games, a device id or a custom id, unlinks them again, and changes the display name. Each
 * request is an object of its own.
 */
#pragma once

#include "backend/client/modules/CloudRequest.h"
#include "backend/protocol/Accounts.h"

namespace game::tessel {

class UserAccounts : public Module<TesselClient> {
 public:
  using Module::Module;

  // Manager comes from the base class, which is built before these members.
  CloudRequest<LinkFacebookAccountRequest> LinkFacebookAccount{Manager};
  CloudRequest<UnlinkFacebookAccountRequest> UnlinkFacebookAccount{Manager};
  CloudRequest<LinkGameCenterRequest> LinkGameCenter{Manager};
  CloudRequest<UnlinkGameCenterRequest> UnlinkGameCenter{Manager};
  CloudRequest<LinkGooglePlayGamesServicesRequest> LinkPlayServices{Manager};
  CloudRequest<UnlinkGooglePlayGamesServicesRequest> UnlinkPlayServices{Manager};
  CloudRequest<LinkDeviceIdRequest> LinkDeviceId{Manager};
  CloudRequest<UnlinkDeviceIdRequest> UnlinkDeviceId{Manager};
  CloudRequest<LinkCustomIdRequest> LinkCustomId{Manager};
  CloudRequest<UnlinkCustomIdRequest> UnlinkCustomId{Manager};
  CloudRequest<UpdateDisplayNameRequest> UpdateDisplayName{Manager};
};

}  // namespace game::tessel
