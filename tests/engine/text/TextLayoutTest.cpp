/*
 * Lays out text with the real fonts and checks what stands where. Text goes through the markup
 * reader, which yields letters with looks, and then through the layout, which yields pieces with a
 * shape and a place. Expectations compare shapes from the left to the right with those of simpler
 * texts, or turn the pieces back into letters, so few of them depend on exact measures. Text set
 * right to left is expected with its characters in reverse order, except for the parts wrapped by
 * Written, which keep their own order.
 */
#include "engine/text/TextLayout.h"

#include <map>

#include "engine/base/Letters.h"
#include "engine/world/Resources.h"
#include "support/TestWorld.h"

namespace engine {
namespace {

struct TextLayoutTest : TestWorld {
  // What is seen: shapes from the left to the right, with their places.
  static std::vector<std::pair<uint32_t, int>> Seen(const Text& text, TextStyle style = {}) {
    TextLayout layout;
    layout.Lay(text, style);
    // Pieces without a face, such as pictures, are left out. Places are rounded to tenths of a
    // unit so that two layouts can be compared for equality.
    std::vector<std::pair<uint32_t, int>> seen;
    for (const auto& piece : layout.Pieces())
      if (piece.face) seen.emplace_back(piece.glyph, int(std::lround(piece.place.x * 10)));
    std::sort(seen.begin(), seen.end(), [](auto& a, auto& b) { return a.second < b.second; });
    return seen;
  }
  // What somebody reads from the left to the right, with "/" between the lines. Brackets are told by their shapes.
  static std::string Read(const Text& text, TextStyle style = {}) {
    TextLayout layout;
    layout.Lay(text, style);
    // The layout counts letters in UTF-16 units, so the text has to be in that form before a
    // piece's letter can index it.
    std::u16string letters = ToUtf16(text);
    // The keys do the sorting: lines from top to bottom, as y grows upwards and is negated, and
    // letters in them by x.
    std::map<float, std::map<float, char16_t>> lines;
    for (const auto& piece : layout.Pieces()) {
      char16_t letter = letters[size_t(piece.letter)];
      // A mirrored bracket has the other one's shape but still points to the letter in the text,
      // so the letter alone would tell the wrong one.
      if (letter == u'(' || letter == u')') letter = piece.glyph == Shapes("(").front() ? u'(' : u')';
      lines[-piece.place.y][piece.place.x] = letter;
    }
    std::string read;
    for (const auto& [y, line] : lines) {
      std::u16string seen;
      for (auto [x, letter] : line) seen += letter;
      // Spaces at the end of a wrapped line are laid out too, and are cut off here.
      read += (read.empty() ? "" : "/") + Text(ToUtf8(seen)).Trim().Str();
    }
    return read;
  }
  // Takes the style by value, so the caller's own stays as it was.
  static TextStyle RightToLeft(TextStyle style = {}) {
    style.isRightToLeft = true;
    return style;
  }
  static std::vector<uint32_t> Shapes(const Text& text, TextStyle style = {}) {
    std::vector<uint32_t> shapes;
    for (auto [shape, place] : Seen(text, style)) shapes.push_back(shape);
    return shapes;
  }
};

TEST_F(TextLayoutTest, MarkupIsObeyedAndAnythingElseIsText) {
  // Tags nest by kind: after size 20 and 30, the first closing tag leads back to 20 and the second
  // to 36. Kinds may cross, so colour can end while bold goes on. A closing tag with nothing open
  // vanishes without effect. A tag with a value that can't be used stays in the text, letter for
  // letter.
  struct {
    const char* text;
    std::string letters;     // * is a sprite, / a line break
    std::string looks = {};  // of each letter: size, colour's red, bold, alignment
  } cases[] = {
      {"a<size=20>b<size=30>c</size>d</size>e", "abcde", "36 20 30 20 36"},
      {"</size></b></color>a<size=50>b", "ab", "36 50"},
      {"<color=#FF0000>a<b>b</color>c</b>d", "abcd", "36r 36rb 36b 36"},
      {"a<br>b\nc<align=right>d<align=left>e</align>f", "a/b/cdef", "36 36 36 36 36 36>4 36>1 36>4"},
      {"<sprite name=star>x<sprite name=\"fotball\"><sprite name=football>", "*x**"},
      {"<size=1,5>a", "<size=1,5>a"},
      {"<size=-4><size=><color=red><align=up><sprite name=../Heart><u>x</u> 1 < 2 > 0 <",
       "<size=-4><size=><color=red><align=up><sprite name=../Heart><u>x</u> 1 < 2 > 0 <"},
  };
  for (const auto& [text, letters, looks] : cases) {
    TextMarkup markup;
    markup.Read(text, 36, true);
    std::string found, foundLooks;
    for (const TextLetter& letter : markup.Letters()) {
      const TextLook& look = markup.LookOf(letter);
      found += look.sprite ? '*' : letter.character == TextMarkup::kBreak ? '/' : char(letter.character);
      // Writes a look as text, such as "36rb" for size 36, a colour and bold, or "36>4" with an
      // alignment. In the case with alignments, the closing tag leads from 1 back to 4.
      foundLooks += (foundLooks.empty() ? "" : " ") + std::to_string(int(look.size)) + (look.color ? "r" : "") +
                    (look.isBold ? "b" : "") + (look.align ? ">" + std::to_string(look.align) : "");
    }
    EXPECT_EQ(found, letters);
    // Cases that leave the looks out check the letters alone.
    if (!looks.empty()) EXPECT_EQ(foundLooks, looks) << text;
  }
}

TEST_F(TextLayoutTest, WhatPlayersWriteIsDrawnNotObeyed) {
  // The second name is a tag only when read backwards, which happens to texts that are turned
  // round for right-to-left languages. Both directions are therefore tried below.
  for (Text name : {"<size=900>me", "me>a=ezis<", "<<b>>"}) {
    Text harmless = TextMarkup::Harmless(name);
    std::string reversed(ToUtf8([&] {
      std::u16string units = ToUtf16(harmless);
      return std::u16string(units.rbegin(), units.rend());
    }()));
    for (const std::string& text : {harmless.Str(), reversed}) {
      TextMarkup markup;
      markup.Read(text, 36, true);
      // As many letters as the name has: none was swallowed as part of a tag, and none was added
      // to protect it.
      EXPECT_EQ(int(markup.Letters().size()), name.Size());
      EXPECT_EQ(markup.LookOf(markup.Letters().back()).size, 36);
    }
    // Drawn with markup, the harmless form looks just like the raw name does without it.
    EXPECT_EQ(Shapes(harmless), Shapes(name, {.hasMarkup = false}));
  }
}

TEST_F(TextLayoutTest, TheMarksOfEachWritingAreDrawnAndPilesOfThemAreNot) {
  const struct {
    const char* name;
    size_t shapes;  // that its font has for it
  } kNames[] = {{"Nguye\u0302\u0303n", 6},
                {"E\u0302\u0301", 1},
                {"مُحَمَّد", 7},
                {"شَّٰ", 3},
                {"फ़ैज़ाँ", 5},
                {"पढ़ूँ", 3},
                {"สิทธิ์", 6},
                {"ที่รัก", 6},
                {"ប៉ុំ", 4},
                {"ရွှံ့", 5},
                {"ຫຼຸ້", 4}};
  // The number is exact, since a lost mark would give too few shapes and a mark that doesn't join
  // its letter may bring a circle along. E with two marks is a single shape, for example.
  for (const auto& [name, shapes] : kNames) EXPECT_EQ(Shapes(name).size(), shapes) << name;

  const std::pair<std::string, std::string> kPiles[] = {{"K", "\u0301"}, {"K", "\u0323"}, {"ก", "\u0E49"},
                                                        {"م", "\u0651"}, {"ກ", "\u0EC8"}, {"ក", "\u17D2\u1780"}};
  // One mark is fine, but 24 on one letter would grow over the lines around it. Fewer than six
  // shapes may remain, the letter included.
  for (const auto& [letter, mark] : kPiles) {
    std::string pile = letter;
    for (int i = 0; i < 24; ++i) pile += mark;
    EXPECT_LT(Shapes(pile).size(), 6u) << letter;
  }
}

// Code turns numbers round before it shows them in such languages.
TEST_F(TextLayoutTest, RightToLeftTurnsTheWholeTextRound) {
  // The text comes in already reversed and must look like the plain one. "%05 )2.1v(" read from
  // its end is "(v1.2) 50%", so brackets are not to be mirrored here.
  EXPECT_EQ(Seen("4321", RightToLeft()), Seen("1234"));
  EXPECT_EQ(Seen("%05 )2.1v(", RightToLeft()), Seen("(v1.2) 50%"));
  std::vector<uint32_t> mixed = Shapes("مرحبا 4321", RightToLeft()), digits = Shapes("1234");
  // In a line that runs to the left, what comes last stands leftmost. The digits are therefore the
  // first four shapes, in their usual order.
  EXPECT_TRUE(std::equal(digits.begin(), digits.end(), mixed.begin()));
  // Between letters of such a script brackets open to the left.
  EXPECT_EQ(Shapes("(مرحبا)", RightToLeft()).front(), Shapes("(").front());
  EXPECT_EQ(Shapes("(مرحبا)", RightToLeft()).back(), Shapes(")").front());
  // Tags are read first, whatever the direction.
  EXPECT_EQ(Shapes("21<b>43</b>", RightToLeft()), Shapes("3412"));
}

TEST_F(TextLayoutTest, NamesOfOtherScriptsReadRightInAnyText) {
  std::vector<uint32_t> alone = Shapes("محمد علي", RightToLeft()),
                        inside = Shapes("Hi " + TextMarkup::Written("محمد علي") + ", 12");
  // The name must appear as one unbroken run, with the same joined shapes as when it stands alone.
  EXPECT_NE(std::search(inside.begin(), inside.end(), alone.begin(), alone.end()), inside.end());
  std::vector<uint32_t> end = Shapes(", 12");
  // Compared from the back: the digits after the name stay at its right, because the sentence
  // around it runs to the right.
  EXPECT_TRUE(std::equal(end.rbegin(), end.rend(), inside.rbegin()));
  EXPECT_TRUE(HasRightToLeftLetters("1 محمد"));
  EXPECT_FALSE(HasRightToLeftLetters("Mia 12 (ß)"));
}

// By the first letter, whatever stands around it; each line for itself.
TEST_F(TextLayoutTest, WhatPeopleWriteReadsAsEverywhereElse) {
  auto written = [](const char* text) { return TextMarkup::Written(text); };
  // A width of 0 sets no limit, so only the lines with 190 are wrapped.
  const struct {
    const char *text, *seen;
    float width = 0;
  } kLines[] = {{"שלום one two", "one two םולש"},
                {"gg שלום nice", "gg םולש nice"},
                {"שלום (abc) 12:30!", "!12:30 (abc) םולש"},
                {"(שלום) abc", "abc (םולש)"},
                {"ok (שלום)", "ok (םולש)"},
                {"שלום one more game", "one םולש/more/game", 190},
                {"one שלום רב עולם", "one םולש/םלוע בר", 190}};
  // Both directions give the same result, since a written text goes by its own first letter.
  // "(שלום) abc" starts with a bracket, but its first letter makes it run to the left.
  for (const auto& [text, seen, width] : kLines)
    for (bool isRightToLeft : {false, true})
      EXPECT_EQ(Read(written(text), {.isRightToLeft = isRightToLeft, .box = {width, 0}}), seen) << isRightToLeft;

  // In sentences of either kind, beside numbers that were turned round or not.
  EXPECT_EQ(Read(written("שלום 7") + ", 12"), "7 םולש, 12");
  // Digits outside the written part are reversed, so 21 reads as 12, while the 7 and the brackets
  // inside it stay as they were typed.
  EXPECT_EQ(Read("אב " + written("Mia (7)") + " גד 21", RightToLeft()), "12 דג Mia (7) בא");
  EXPECT_EQ(Read(")21( " + written("שלום"), RightToLeft()), "םולש (12)");
}

TEST_F(TextLayoutTest, NobodyTurnsRoundWhatFollowsHim) {
  // These characters can end a paragraph or a line in the middle of a name. The sentence around it
  // must keep its order all the same. The sign is taken out before the comparison, as it has no
  // letter to read.
  for (const std::string sign : {"\u2029", "\u0085", "\u2028", "\x1C"})
    EXPECT_EQ(Text(Read("אב " + TextMarkup::Written("Mia" + sign + "Lu") + " גד", RightToLeft())).Replace(sign, ""),
              "דג MiaLu בא");
  // Characters that force or close a direction would reach beyond the name, so they are removed
  // from it.
  for (const char* name : {"me\u202E", "\u2067me", "me\u2069"}) EXPECT_EQ(TextMarkup::Harmless(name), "me");
}

TEST_F(TextLayoutTest, NamesOfManyScriptsAreNoBoxes) {
  // Shape 0 is what a font draws for a letter it doesn't have, so its count tells whether any
  // letter found no font.
  for (const char* name :
       {"Ольга", "Νίκος", "דוד",    "अनिल", "সোমা",   "முரளி", "สมชาย",    "ნინო", "Արամ", "አበበ",
        "★♞",    "小明",  "さくら", "민준", "༺Dark༻", "ᴮᴬᴰ᭄",  "༒Killer༒", "𓆩♡𓆪",  "ꨄ",    "1️⃣"})
    EXPECT_EQ(std::ranges::count(Shapes(name), 0u), 0) << name;
  EXPECT_EQ(Shapes("\uE000"), std::vector<uint32_t>{0}) << "which is the box";
  // The mark belongs to another script than its letter. Shaping may put a circle under such a
  // mark, which would make three shapes.
  EXPECT_EQ(Shapes("ᴮ᭄").size(), 2) << "without a circle for the letter that the mark misses";
}

// With its parts an emoji is one picture.
TEST_F(TextLayoutTest, EmojiAreTheGamesOwnPictures) {
  // The numbers count pictures, not characters: joined people are one, and four flag letters make
  // two flags. Signs like ★ are left to the fonts.
  for (auto [text, pictures] : {std::pair{"Mia 😂", 1},
                                {"✨ Mia", 1},
                                {"👊🏽❤️", 2},
                                {"🧌", 1},
                                {"Zoë ★ №1", 0},
                                {"👨‍👩‍👧‍👦", 1},
                                {"🇩🇪🇪🇬", 2},
                                {"👍🏽!", 0},
                                {"🏴‍☠️🐻‍❄️", 2}}) {
    TextLayout layout;
    layout.Lay(text, {.hasMarkup = false});
    int found = 0;
    // A piece has a sprite in its look if it is drawn as a picture.
    for (const TextLayout::Piece& piece : layout.Pieces()) found += bool(layout.LookOf(piece).sprite);
    EXPECT_EQ(found, pictures) << text;
    // Two pieces: the hand together with its skin tone, and the exclamation mark.
    if (Text(text).StartsWith("👍")) EXPECT_EQ(layout.Pieces().size(), 2) << "a font has it";
    EXPECT_EQ(std::ranges::count(Shapes(text), 0u), 0) << text;
  }
}

TEST_F(TextLayoutTest, LinesWrapInTheOrderOfReading) {
  for (bool isRightToLeft : {false, true}) {
    std::string text = "one two three four";
    TextLayout layout;
    layout.Lay(text, {.isRightToLeft = isRightToLeft, .box = {160, 500}});
    // Places are at or below 0, as the top of the box is at 0 and y grows upwards.
    float last = 0;
    int lines = 1;
    for (const auto& piece : layout.Pieces()) {
      if (text[size_t(piece.letter)] == ' ') continue;  // at the end of a line it stands beyond the edge
      // The first letter lies below the starting 0 as well and must not count as a new line. The 1
      // allows for small differences within a line.
      if (piece.letter > 0 && piece.place.y < last - 1) ++lines;
      last = piece.place.y;
      EXPECT_GE(piece.place.x, -0.5f);
      EXPECT_LE(piece.place.x, 160);
    }
    EXPECT_EQ(lines, 3);  // "one two", "three", "four"
    EXPECT_LE(layout.Size().x, 160);
  }
}

TEST_F(TextLayoutTest, SignsStayWithWhatTheyCloseOrOpen) {
  // At 115 units three of the wide letters fit. "你好吗" would fill the first line, but the comma may
  // not begin the next one, so 吗 goes down with it. In the same way an opening bracket may not end
  // a line. A hyphen between digits doesn't break, one between letters does.
  const struct {
    const char *text, *lines;
    float width;
  } kCases[] = {{"你好吗你好。我们", "你好吗你/好。我们", 160},
                {"你好吗，我们很好！", "你好/吗，我/们很/好！", 115},
                {"我说「你好」吗", "我说/「你/好」吗", 115},
                {"ゲームスター", "ゲーム/スター", 115},
                {"win 3-2 now", "win/3-2/now", 90},
                {"well-known", "well-/known", 130}};
  for (const auto& [text, lines, width] : kCases) EXPECT_EQ(Read(text, {.box = {width, 0}}), lines);
}

TEST_F(TextLayoutTest, StandsWhereItsBitsSayAndShrinksToFit) {
  TextLayout layout;
  // Lays the text anew and gives the place of its first letter, so the size read after it belongs
  // to the latest call.
  auto first = [&](TextAlign align) {
    layout.Lay("AB", {.align = align, .box = {400, 200}});
    return layout.Pieces()[0].place;
  };
  Vector2 upperLeft = first(TextAlign::UpperLeft), size = layout.Size();
  // Moving to the lower right adds the free width and takes away the free height, which is why y
  // is size.y - 200. The middle is half of that way.
  EXPECT_LT(Distance(first(TextAlign::LowerRight), upperLeft + Vector2(400 - size.x, size.y - 200)), 0.01f);
  EXPECT_LT(Distance(first(TextAlign::MiddleCenter), upperLeft + Vector2(400 - size.x, size.y - 200) / 2), 0.01f);
  // Capitals stand in the middle.
  EXPECT_NEAR(first(TextAlign::MiddleCenter).y + Font::Usual()->capHeight * 36 / 2, -100, 0.01f);

  // The size may go down to 10, but no further than needed: the result still fills more than 170
  // of the 200 units.
  layout.Lay("Schiedsrichterentscheidung", {.smallest = 10, .box = {200, 40}});
  EXPECT_LE(layout.Size().x, 200.5f);
  EXPECT_GT(layout.Size().x, 170);
  // Here 30 is reached before the word fits, so shrinking stops and the text stays too wide.
  layout.Lay("Schiedsrichterentscheidung", {.smallest = 30, .wraps = false, .box = {200, 40}});
  EXPECT_NEAR(layout.Scale(), 30.0f / 36, 1e-4f);
}

TEST_F(TextLayoutTest, WhatDoesntFitEndsWithDots) {
  // The second style starts as a copy of the first and differs in its width alone.
  TextStyle narrow{.wraps = false, .endsWithDots = true, .box = {200, 50}}, wide = narrow;
  wide.box.x = 2000;
  TextLayout layout;
  layout.Lay("Maximilian the Great", narrow);
  EXPECT_LE(layout.Size().x, 200.5f);
  EXPECT_GT(layout.Size().x, 150);
  EXPECT_EQ(layout.Pieces().back().glyph, Shapes("…").front());
  layout.Lay("Maximilian the Great", wide);
  // All 20 characters are there, spaces included, so dots appear only when something has to go.
  EXPECT_EQ(layout.Pieces().size(), 20);

  // Of a name that was turned round for a right-to-left language, the beginning stays, too.
  std::vector<uint32_t> seen = Shapes("taerG eht nailimixaM", RightToLeft(narrow)), whole = Shapes("Maximilian", wide);
  // The reversed text is shown as "Maxi" and so on from the left, so the cut was made at the
  // name's end and not at the end of the string.
  EXPECT_TRUE(std::equal(seen.begin(), seen.begin() + 4, whole.begin()));
  EXPECT_EQ(seen.back(), Shapes("…").front());
}

}  // namespace
}  // namespace engine
