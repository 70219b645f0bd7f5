#pragma once

#include "engine/world/Component.h"
#include "models/RoomModel.h"

namespace engine {
class Image;
class Sprite;
}  // namespace engine

namespace game {

class GameplaySettings;
class SpriteContainer;
struct RoomSettings;

namespace tessel {
class UserRooms;
}

// What the screens and panels of rooms share.
namespace RoomScreens {

constexpr int32_t kHashSeed = 1'430'287;
constexpr int kSides = 2, kSeatsPerSide = 3;

const RoomSettings& Rules();
const Shared<RoomModel>& CurrentRoom();  // absent outside, and for a moment after joining
tessel::UserRooms& Requests();

List<Shared<RoomMemberGroup>> FreeSeats();
Text TeamName(int groupIdx);
Text LeaderOnly();  // what the others are told

// The room's leader has named its mode and arena: only those that the game knows have a picture.
Ref<Sprite> ModePicture(const Shared<RoomModel>& room, const SpriteContainer& sprites, const GameplaySettings& known);
Ref<Sprite> ScenePicture(const Shared<RoomModel>& room, const SpriteContainer& sprites, const GameplaySettings& known);
void Show(const Ref<Image>& image, const Ref<Sprite>& sprite);  // either may be missing

}  // namespace RoomScreens
}  // namespace game
