#pragma once

#include "match/bots/AI_Module.h"

namespace game {

class PlayerData;

// Sends an emote now and then, and sometimes after a success.
class AI_Emotes : public AI_Module {
 public:
  bool enabled = true;  // clones keep quiet

  void SayRandomEmote();

 protected:
  void OnInitialize() override;
  void OnUpdate() override;

 private:
  void OnSuccess(const Ref<PlayerData>& player, int chanceDivisor);

  double nextEmoteTimestamp = 0;  // game time
};

}  // namespace game
