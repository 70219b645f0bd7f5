#pragma once

#include <utility>
#include <vector>

namespace game {

// The buttons from home to a screen.
inline const std::pair<const char*, std::vector<const char*>> kWays[] = {
    {"Shop", {"Home/Shop"}},         {"Heroes", {"Home/Heroes"}},
    {"Wardrobe", {"Home/Wardrobe"}}, {"Modes", {"Home/Play"}},
    {"Boards", {"Home/Boards"}},     {"Friends", {"Home/Friends"}},
    {"Team", {"Home/Team"}},         {"Pass", {"Home/Pass"}},
    {"Road", {"Home/Road"}},         {"Missions", {"Home/Missions"}},
    {"Settings", {"Home/Settings"}}, {"Wheel", {"Home/Wheel"}},
    {"Chat", {"Home/Chat"}},         {"Support", {"Home/Settings", "Settings/Support"}},
};

}  // namespace game
