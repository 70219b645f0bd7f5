/*
 * Names the localisation keys that several screens use, so that each is spelled in one place. The
 * constants hold keys and not texts: a text is looked up when Value() or TryGetValue() is called,
 * in the language current at that time, so code that keeps the resulting text must ask again after
 * a change of language.
 */
#pragma once

#include "ui/localization/LocalizedKey.h"

// Keys that pop-ups and menus share.
namespace game::LoKeys {

// The string is what gets looked up, not the constant's name: OutOfCurrecny asks for
// "#OutOfCurrency". Keys without "#" can stand in for their own text in a language with isOfKeys.
// Those with "#" cannot, so each language needs an entry for them, or Value() logs an error and
// gives an absent text.
inline const LocalizedKey EmptyKey = "", Yes = "Yes", No = "No", Free = "Free", Ok = "Ok", Try = "Try",
                          Select = "Select", Change = "Change", Save = "Save", Cancel = "Cancel", Retry = "Retry",
                          TryAgain = "Try again", LogIn = "Log in", LogOut = "Log out", Quit = "Quit", Close = "Close",
                          Next = "Next", Skip = "Skip", Delete = "Delete", Confirm = "Confirm", Accept = "Accept",
                          Update = "Update", Reject = "Reject", Buy = "Buy", Join = "Join", Purchased = "Purchased",
                          Claimed = "Claimed", TimeOut = "Time Out", GoToShop = "Go to shop",
                          SkipWaitTime = "Skip wait time", OutOfCurrecny = "#OutOfCurrency", OutOfGems = "#OutOfGems",
                          OutOfCoins = "#OutOfCoins", OutOfCards = "#OutOfCards", NoAdToShow = "#NoAdToShow",
                          LimitReached = "#LimitReached", AdLimitReached = "#AdLimitReached",
                          AdAlreadyWatched = "#AdAlreadyWatched", AccountAlreadyLinked = "#AccountAlreadyLinked",
                          DisconnectedFromServer = "#disconnectedFromServer", UseExisting = "Use existing",
                          AreYouSure = "Are you sure?", ChangeName = "Change Name",
                          ConnectionError = "Connection Error", NetworkError = "Network Error", Error = "Error",
                          DisabledWhileMatchmaking = "Disabled while matchmaking";

}  // namespace game::LoKeys
