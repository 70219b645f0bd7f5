#pragma once

#include <span>
#include <unordered_map>
#include <variant>

#include "engine/storage/FileLock.h"
#include "foundation/core/Engine.h"

struct sqlite3;
struct sqlite3_stmt;

namespace game::tessel {

// The backend's SQLite file, which one program at a time may have open. Failures throw FileFault; a DeviceFault where
// only the player can help.
//   for (auto rows = store.Query("SELECT key FROM saves WHERE user = ?", {id}); rows.Next();) keys.Add(rows.TextAt(0));
class Database {
 public:
  // Only what stands in the source can be a statement: all else is a parameter.
  struct Sql {
    consteval Sql(const char* literal) : text(literal) {}
    const char* text;
  };
  struct Parameter {
    Parameter(int number) : value(int64_t(number)) {}
    Parameter(int64_t number) : value(number) {}
    Parameter(double number) : value(number) {}
    Parameter(const Text& text) : value(text.View()) {}
    Parameter(const Bytes& bytes) : value(std::span(bytes.begin(), bytes.end())) {}
    Parameter(const std::vector<uint8_t>& bytes) : value(std::span(bytes)) {}
    std::variant<int64_t, double, std::string_view, std::span<const uint8_t>> value;
  };
  using Parameters = std::initializer_list<Parameter>;

  // A statement has one of these at a time.
  class Rows {
   public:
    explicit Rows(sqlite3_stmt* statement) : m_Statement(statement) {}
    Rows(const Rows&) = delete;
    ~Rows();

    bool Next();  // before the first, too
    int64_t IntAt(int column) const;
    double RealAt(int column) const;
    Text TextAt(int column) const;
    std::span<const uint8_t> BlobAt(int column) const;  // until the next row
    Bytes BytesAt(int column) const;

   private:
    sqlite3_stmt* m_Statement;
  };

  // A file that is in use, damaged or of a later version is left as it is. The fault says which.
  explicit Database(const Files::Path& file);
  Database(const Database&) = delete;
  ~Database();

  // For such files, unless it is there. It is closed to other users of the machine, who could read all players' letters
  // and hold up the backend with a lock. What its group may do stays.
  static void MakeFolder(const Files::Path& folder);
  // As it is at one moment, whoever uses it meanwhile. The new file must not be there yet.
  static void Copy(const Files::Path& from, const Files::Path& to);
  static bool HasAny(const Files::Path& file, Sql sql);  // the same for a question; no where nothing can be read
  // Of one that is damaged: makes way for a new one.
  static void SetAside(const Files::Path& file);

  Rows Query(Sql sql, Parameters parameters = {});
  int Run(Sql sql, Parameters parameters = {});         // how many rows it changed
  int64_t Number(Sql sql, Parameters parameters = {});  // the first one of the result; 0 without any

  void Begin() { Run("BEGIN"); }
  void Commit();    // fails when the file is no longer where it was: what went into it would be lost
  void RollBack();  // if anything was begun

 private:
  void Open(const Files::Path& file);
  void Close();

  sqlite3* m_File = nullptr;
  std::optional<FileLock> m_Lock;  // SQLite's own would keep out whoever reads or copies the store meanwhile
  std::unordered_map<const char*, sqlite3_stmt*> m_Statements;
};

}  // namespace game::tessel
