#pragma once

namespace game {

// Of bots in a match, and of the rivals on the boards of a player's own backend.
inline constexpr const char* kBotNames[100] = {
    "Wobbles",      "Sir Bonk",    "Pickle",      "Mochi",       "Captain Flop", "Noodle",      "Zippy",
    "Biscuit",      "Thunderpaw",  "Lola",        "Max Power",   "Turbo Snail",  "Pepper",      "Rocky",
    "Bubbles",      "Kiwi",        "Doc Tumble",  "Waffle",      "Ninja Nan",    "Sparky",      "Olive",
    "Big Tony",     "Tofu",        "Jelly Knees", "Milo",        "Banjo",        "Crash Kid",   "Peanut",
    "Luna",         "Old Boots",   "Gizmo",       "Marshmallow", "Bruno",        "Hop Hop",     "Ziggy",
    "Pudding",      "Iron Duck",   "Coco",        "Slapstick",   "Frida",        "Toast",       "Baron Bump",
    "Muffin",       "Rex",         "Lemon Lime",  "Scooter",     "Nacho",        "Wild Willy",  "Daisy",
    "Fisty Fred",   "Papaya",      "Tiny Tessa",  "Bonkers",     "Hazel",        "Dizzy Lizzy", "Otto",
    "Pancake",      "Fuzzy Bear",  "Rumble",      "Mango",       "Lady Luck",    "Spud",        "Comet",
    "Gummy",        "Uncle Bob",   "Ginger",      "Flip Flop",   "Rascal",       "Sushi Sam",   "Ivy",
    "Tornado Ted",  "Cookie",      "Bumble",      "Felix",       "Hot Sauce",    "Penny",       "Moose",
    "Jumping Jack", "Pixel",       "Sunny",       "Meatball",    "Quick Nick",   "Clover",      "Hiccup",
    "Dumpling",     "Loose Goose", "Yoyo",        "Freckles",    "Grandpa Gus",  "Acorn",       "Boomer",
    "Silly Billy",  "Rosie",       "Tango",       "Left Hook",   "Poppy",        "Churro",      "Wiggles",
    "Mad Marvin",   "Snowball"};

}  // namespace game
