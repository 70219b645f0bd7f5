/*
 * Checks the helpers that save, load and remove files, either at once or aside. The asynchronous
 * ones answer through a callback, which has been called once a Frame() has passed.
 */
#include "foundation/prefs/FileUtil.h"

#include "support/TestWorld.h"

namespace game {
namespace {

struct FileUtilTest : TestWorld {};

TEST_F(FileUtilTest, WorksAside) {
  const Bytes bytes{1, 2, 3};
  // Slash, colon and line break each become an underscore, while dots stay.
  EXPECT_EQ(FileUtil::GetSafeFilename("../a:b\n"), ".._a_b_");
  // The name is made harmless in the same way, so the file is found below as pictures/small/a_b.
  FileUtil::SaveToFile(bytes, "pictures/small", "a/b");
  std::string story;
  FileUtil::SaveToFileAsync(bytes, "pictures/c", [&](const Files::Path& path) { story += path.string() + " "; });
  FileUtil::LoadFromFileAsync("pictures/small/a_b", [&](const Bytes& read) { EXPECT_EQ(read, bytes); });
  Frame();
  EXPECT_EQ(story, "pictures/c ");

  // Only files directly in the folder go; the subfolder keeps its one file.
  FileUtil::RemoveAllFilesAsync("pictures", [&] { story += "removed"; });
  Frame();
  EXPECT_EQ(story, "pictures/c removed");
  EXPECT_TRUE(Files::List("pictures").empty());
  EXPECT_EQ(Files::List("pictures/small").size(), 1u);

  ExpectLine("missing");
  ExpectLine("missing");
  // A failure logs a line and still calls back, with an empty path or no bytes.
  FileUtil::SaveToFileAsync(bytes, "missing/c", [](const Files::Path& path) { EXPECT_TRUE(path.empty()); });
  FileUtil::LoadFromFileAsync("missing", [](const Bytes& read) { EXPECT_TRUE(read.IsEmpty()); });
  Frame();
}

}  // namespace
}  // namespace game
