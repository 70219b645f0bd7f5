/*
 * Plays the crown and chicken modes by stick and button. Each fixture sets the mode and goal in
 * its constructor and overrides Act, which reads where her hero is, chooses a target and hands
 * both to Steer. The chicken fixture also remembers whether its button is down and since when, so
 * that a grab that fails is tried again.
 */
#include "ByTouch.h"

#include "match/presentation/hud/notices/GameplayTextNotificationsUI.h"
#include "match/rules/modes/chicken/ChickenArenaBase.h"
#include "match/rules/modes/chicken/ChickenObject.h"
#include "match/rules/modes/crown/CrownObject.h"
#include "ui/localization/LocalizedText.h"
#include "ui/windows/UINotification.h"

namespace game {
namespace {

struct CrownByTouchTest : ByTouch {
  CrownByTouchTest() { mode = "crown", goal = 3; }

  void Act(NetworkCharacter& own) override {
    const Vector3 place = own.Hero()->LiveBreastPosition();
    // Without a spawned crown the loop does nothing and Steer isn't called. Once she wears the
    // crown the target is a fixed spot, since the crown's own place would then be her head.
    for (CrownObject& crown : *CrownObject::Spawned)
      Steer(place,
            CrownObject::IsWornBy(PlayerData::FindById("ann")) ? Vector3(0, 0, -5) : crown.GetTransform()->Position());
  }
};
TEST_F(CrownByTouchTest, SheWinsAtHome) { ExpectHerToWin(true); }
TEST_F(CrownByTouchTest, SheJoinsLateAndWins) { ExpectHerToWin(false); }
TEST_F(CrownByTouchTest, SheIsToldOfHerLeadWhileSheWearsIt) {
  goal = 0;
  Begin(true);
  ann->In([] { PlayerData::FindById("bob")->SetScore(4.5f); });
  // Bob stands at 4.5, so at 5 she has passed him. The 300 rounds bound the wait if she never gets
  // there.
  for (int i = 0; i < 300 && Record(*ann, "ann")->Score() < 5; ++i) Play(0.1);
  Play(0.3);
  ann->In([] {
    Text banner = Scenes::Find<GameplayTextNotificationsUI>()->topTextNotification->labels[0]->GetTextValue();
    EXPECT_TRUE(banner.Contains("is leading")) << banner.Str();
  });
}
TEST_F(CrownByTouchTest, DISABLED_OverAHatAndBeyondTheEdge) {
  goal = 0;
  Begin(true, 1280);
  ann->In([] { PlayerData::FindById("ann")->skins.Add("s_top_hat"); });
  Play(9);
  Save("hat");
  ann->In([] {
    CrownObject& crown = *CrownObject::Spawned->begin();
    crown.SetOwner(nullptr);
    crown.GetTransform()->SetPosition({25, 1, 3});
  });
  Run(0.5);
  Save("beyond");
}
TEST_F(CrownByTouchTest, DISABLED_Film) { goal = 0, Film(); }

struct ChickenByTouchTest : ByTouch {
  ChickenByTouchTest() { mode = "chicken", goal = 1; }

  // The game lets go of the button for her once she is home.
  void Act(NetworkCharacter& own) override {
    const Vector3 place = own.Hero()->LiveBreastPosition();
    // Chickens already in her own pen are passed over. If no other is left this stays empty, and
    // Steer gets her own place as the target.
    std::optional<Vector3> nearest;
    for (ChickenObject& chicken : *ChickenObject::Spawned)
      if (Vector3 at = chicken.GetTransform()->Position();
          chicken.OwnerId() != own.TeamID() && (!nearest || Length(at - place) < Length(*nearest - place)))
        nearest = at;
    const bool isNear = nearest && Length(*nearest - place) < 1.3f;
    // Being carried is judged by height: a near chicken above her breast counts as in her hands.
    const bool carries = isNear && nearest->y > place.y;
    // A press that lifts nothing is given up after 1.2 seconds and renewed on the next call:
    // pressed at 10.0, it is let go at about 11.2 and then pressed again.
    Lift(carries || (isNear && (!isLifting || Clock::Now() < liftedAt + 1.2)));
    Steer(place,
          carries ? ChickenArenaBase::FindByOwner(own.TeamID())->GetTransform()->Position() : nearest.value_or(place));
  }

  void Lift(bool holds) {
    // Input is sent only on a change, so liftedAt is the time of the last press or release.
    if (std::exchange(isLifting, holds) == holds) return;
    holds ? Input::Press(kButton, PlaceOf("Lift")) : Input::Release(kButton);
    liftedAt = Clock::Now();
  }

  bool isLifting = false;
  double liftedAt = 0;
};
TEST_F(ChickenByTouchTest, SheWinsAtHome) { ExpectHerToWin(true); }
TEST_F(ChickenByTouchTest, SheJoinsLateAndWins) { ExpectHerToWin(false); }
TEST_F(ChickenByTouchTest, SheLetsGoAtHomeWithHerThumbStillDown) {
  goal = 5;
  Begin(true);
  for (int i = 0; i < 600 && Record(*ann, "ann")->Score() == 0; ++i) Play(0.1);
  // This proves that her thumb was still down when the point came. Otherwise the chickens could be
  // free below just because she had released the button.
  ASSERT_TRUE(isLifting);
  Run(0.25);
  Save("delivery");
  ann->In([] {
    for (ChickenObject& chicken : *ChickenObject::Spawned) EXPECT_FALSE(chicken.LiftedBy.CurrentlyPickedUpBy);
  });
}
TEST_F(ChickenByTouchTest, DISABLED_Film) { goal = 0, Film(); }

}  // namespace
}  // namespace game
