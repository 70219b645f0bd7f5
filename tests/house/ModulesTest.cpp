/*
 * Reads the order of the modules from a table in the docs and fails for an include in src that
 * leads to a higher row than its own file. Rows parses the table once, RowOf maps a path to its
 * row, and the test compares both ends of an include. Paths are relative, so it has to run from
 * the folder that holds docs and src.
 */
#include <gtest/gtest.h>

#include <fstream>
#include <regex>

namespace {

// The table of docs/architecture.md, from the top: the folders of each row.
std::vector<std::vector<std::string>> Rows() {
  std::ifstream page("docs/architecture.md");
  std::string line;
  while (std::getline(page, line) && !line.starts_with("| `src/` |")) {}
  std::getline(page, line);
  std::vector<std::vector<std::string>> rows;
  // Group 1 drops a list in braces: `net/{a,b}` gives "net", and the slash added below keeps
  // "net/" from matching "network/x.h".
  const std::regex folder("`([a-z/]+?)(/\\{[^`]*)?`");
  while (std::getline(page, line) && line.starts_with('|')) {
    std::string cell = line.substr(0, line.find('|', 1));
    auto& row = rows.emplace_back();
    for (std::sregex_iterator found(cell.begin(), cell.end(), folder), end; found != end; ++found)
      row.push_back(found->str(1) + "/");
  }
  return rows;
}

// Of the longest folder that holds it; -1 for none.
int RowOf(const std::string& path) {
  static const auto rows = Rows();
  int found = -1;
  size_t longest = 0;
  // With "match/" and "match/bots/" in two rows, "match/bots/x.h" belongs to the second.
  for (size_t row = 0; row < rows.size(); ++row)
    for (const std::string& folder : rows[row])
      if (path.starts_with(folder) && folder.size() > longest) found = int(row), longest = folder.size();
  return found;
}

TEST(Modules, NoIncludeRunsUpwards) {
  constexpr std::string_view kInclude = "#include \"";
  for (const auto& file : std::filesystem::recursive_directory_iterator("src")) {
    if (!file.is_regular_file()) continue;
    std::string path = file.path().lexically_relative("src");
    int row = RowOf(path);
    ASSERT_GE(row, 0) << path << " lies in no module";
    std::ifstream source(file.path());
    // A quoted path that is in no row gives -1 and fails too.
    for (std::string line; std::getline(source, line);)
      if (line.starts_with(kInclude)) EXPECT_GE(RowOf(line.substr(kInclude.size())), row) << path << ": " << line;
  }
}

}  // namespace
