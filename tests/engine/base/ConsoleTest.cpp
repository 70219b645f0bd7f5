/*
 * Checks that control characters in logged text are replaced on the console, while listeners still
 * get the text as it came.
 */
#include "engine/base/Console.h"
#include "support/TestWorld.h"

namespace engine {
namespace {

TEST_F(TestWorld, ConsoleTakesWhatOthersSayForWords) {
  const std::string foreign = "\x1b]52;c;cm0=\a\u009b2J\x9b\r\x7f\té\nThe game ends.\n\n./play";
  testing::internal::CaptureStdout();
  Log::Info(foreign);
  // Later lines are indented by four spaces, so a foreign one doesn't look like a new entry.
  EXPECT_EQ(testing::internal::GetCapturedStdout(), "?]52;c;cm0=??2J\uFFFD??\té\n    The game ends.\n\n    ./play\n");
  EXPECT_EQ(lines.back(), foreign) << "for those who hear it, such as crash reports";

  // Characters that override the direction are replaced; the plain right-to-left mark stays.
  EXPECT_EQ(Console::Readable("(\u202EKim\u2067) from 12.34.56.78 שלום\u200F 😀"),
            "(?Kim?) from 12.34.56.78 שלום\u200F 😀");

  ExpectLine("broken");
  testing::internal::CaptureStderr();
  Log::Exception("broken\n", "Open\nRun\n");
  EXPECT_EQ(testing::internal::GetCapturedStderr(), "fault: broken\n\n    Open\n    Run\n");
}

}  // namespace
}  // namespace engine
