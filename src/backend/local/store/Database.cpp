/*
 * Keeps one SQLite file open, runs the backend's statements on it and turns SQLite's result codes
 * into `DeviceFault`. The constructor calls `Open`, which locks, checks and prepares the file, or
 * else cleans up and throws. `Query` prepares a statement once, keeps it in `m_Statements` and
 * lends it out as `Rows`; `Run` and `Number` build on that. `Commit` and `RollBack` end a
 * transaction that the caller has begun. `Copy`, `HasAny` and `SetAside` take files by name and
 * don't touch the open connection.
 */
#include "backend/local/store/Database.h"

#include <sqlite3.h>

#include "backend/local/store/Tables.h"
#include "engine/base/DeviceFault.h"

namespace game::tessel {
namespace {

DeviceTrouble TroubleOf(int result) {
  switch (result) {
    case SQLITE_BUSY:
      return DeviceTrouble::InUse;
    case SQLITE_FULL:
      return DeviceTrouble::NoRoom;
    case SQLITE_READONLY:
    case SQLITE_CANTOPEN:
    case SQLITE_IOERR:
      return DeviceTrouble::NoAccess;
    case SQLITE_CORRUPT:
    case SQLITE_NOTADB:
      return DeviceTrouble::DamagedSave;
    default:
      // The constructor turns `None` into `DamagedSave`, so an SQL error while opening, such as a
      // missing column, counts as damage.
      return DeviceTrouble::None;
  }
}

void Check(sqlite3* file, int result) {
  if (result == SQLITE_OK || result == SQLITE_ROW || result == SQLITE_DONE) return;
  // Of the file that it maps into memory it says only that it failed.
  const int cause = sqlite3_system_errno(file);
  // A full disk or an exhausted quota can come as a mere I/O error; the system's own error number
  // tells it apart, so that the player hears of the disk and not of missing access.
  if (result == SQLITE_IOERR && (cause == ENOSPC || cause == EDQUOT)) result = SQLITE_FULL;
  throw DeviceFault(TroubleOf(result), result == SQLITE_BUSY   ? "another program uses it"
                                       : result == SQLITE_FULL ? "its disk is full"
                                                               : sqlite3_errmsg(file));
}

// Without an address SQLite would take what is empty for NULL.
struct Binder {
  sqlite3_stmt* statement;
  int place;

  int operator()(int64_t number) const { return sqlite3_bind_int64(statement, place, number); }
  int operator()(double number) const { return sqlite3_bind_double(statement, place, number); }
  int operator()(std::string_view text) const {
    // `SQLITE_TRANSIENT` makes SQLite copy the bytes at once, so the caller's text may be gone
    // before the statement runs.
    return sqlite3_bind_text(statement, place, text.empty() ? "" : text.data(), int(text.size()), SQLITE_TRANSIENT);
  }
  int operator()(std::span<const uint8_t> bytes) const {
    if (bytes.empty()) return sqlite3_bind_zeroblob(statement, place, 0);
    return sqlite3_bind_blob(statement, place, bytes.data(), int(bytes.size()), SQLITE_TRANSIENT);
  }
};

}  // namespace

// The statement itself stays in `m_Statements`; the reset ends its reading and lets `Query` bind
// it anew.
Database::Rows::~Rows() { sqlite3_reset(m_Statement); }

bool Database::Rows::Next() {
  int result = sqlite3_step(m_Statement);
  Check(sqlite3_db_handle(m_Statement), result);
  return result == SQLITE_ROW;
}

int64_t Database::Rows::IntAt(int column) const { return sqlite3_column_int64(m_Statement, column); }

double Database::Rows::RealAt(int column) const { return sqlite3_column_double(m_Statement, column); }

// The bytes belong to SQLite and last only until the next `Next` or the end of these `Rows`.
// `TextAt` and `BytesAt` therefore copy them.
std::span<const uint8_t> Database::Rows::BlobAt(int column) const {
  auto bytes = static_cast<const uint8_t*>(sqlite3_column_blob(m_Statement, column));
  return {bytes, size_t(sqlite3_column_bytes(m_Statement, column))};
}

Text Database::Rows::TextAt(int column) const {
  std::span<const uint8_t> bytes = BlobAt(column);
  return std::string(bytes.begin(), bytes.end());
}

Bytes Database::Rows::BytesAt(int column) const {
  std::span<const uint8_t> bytes = BlobAt(column);
  return Bytes(std::vector(bytes.begin(), bytes.end()));
}

Database::Database(const Files::Path& file) {
  Files::Path path = Files::DataFolder() / file;
  try {
    Open(path);
  } catch (const std::exception& fault) {
    // The destructor doesn't run for an object whose constructor throws, so the file and the lock
    // are given back here.
    Close();
    // Tables that are not as this game made them are no better than a damaged file.
    auto* known = dynamic_cast<const DeviceFault*>(&fault);
    DeviceTrouble trouble = known ? known->trouble : DeviceTrouble::NoAccess;
    if (trouble == DeviceTrouble::None) trouble = DeviceTrouble::DamagedSave;
    throw DeviceFault(trouble, "The backend can't open " + path.string() + ": " + fault.what() + ".");
  }
}

Database::~Database() { Close(); }

void Database::MakeFolder(const Files::Path& folder) {
  using std::filesystem::perms;
  Files::MakeFolder(folder);
  const Files::Path path = Files::DataFolder() / folder;
  std::error_code fault;
  if ((status(path, fault).permissions() & perms::others_all) == perms::none) return;
  permissions(path, perms::others_all, std::filesystem::perm_options::remove, fault);
  if (fault) Log::Warning("Other users of this machine may get at the players' data in " + path.string() + ".");
}

void Database::Open(const Files::Path& file) {
  MakeFolder(file.parent_path());
  // The lock is taken before SQLite touches the file, and `Close` gives it back last, after
  // SQLite's final writes.
  m_Lock.emplace(file.string() + "-lock");
  int result = sqlite3_open_v2(file.c_str(), &m_File, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE, nullptr);
  Check(m_File, result);
  if (sqlite3_db_readonly(m_File, "main") == 1)  // SQLite is content with that
    throw DeviceFault(DeviceTrouble::NoAccess, "it can only be read, perhaps because it belongs to another user");
  auto writeWhenClosing = [&](bool isWanted) {
    sqlite3_db_config(m_File, SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, int(!isWanted), nullptr);
  };
  // Until the checks have passed, closing must not write the log of changes into the file: one
  // that is damaged or from a later version stays as it was found.
  writeWhenClosing(false);
  sqlite3_busy_timeout(m_File, 100);  // ms, for whoever reads it just now
  // The check stops at the first fault and gives a single row, "ok" if there is none.
  if (Rows check = Query("PRAGMA quick_check(1)"); !check.Next() || check.TextAt(0) != "ok")
    throw DeviceFault(DeviceTrouble::DamagedSave, "it is damaged");
  // A file that SQLite has just created has version 0, and gets its tables below.
  int64_t version = Number("PRAGMA user_version");
  if (version > kTablesVersion) throw DeviceFault(DeviceTrouble::LaterSave, "a later version of the game wrote it");

  writeWhenClosing(true);
  Run("PRAGMA journal_mode = WAL");
  Run("PRAGMA synchronous = NORMAL");  // no frame waits for the disk; a power cut may take the last requests, whole
  if (version == 0) Check(m_File, sqlite3_exec(m_File, kTables, nullptr, nullptr, nullptr));
  // This runs at each opening, so `kLaterTables` must bear that its tables are there already.
  Check(m_File, sqlite3_exec(m_File, kLaterTables, nullptr, nullptr, nullptr));
  if (Number(kLacksDevices)) Run(kAddDevices);
}

void Database::Close() {
  // The statements go first: `sqlite3_close` refuses to close a connection that still has some.
  for (auto& [sql, statement] : m_Statements) sqlite3_finalize(statement);
  sqlite3_close(m_File);
  m_Lock.reset();
}

void Database::Copy(const Files::Path& from, const Files::Path& to) {
  constexpr int kPatience = 5'000;  // ms
  sqlite3 *source = nullptr, *copy = nullptr;
  auto open = [](const Files::Path& file, sqlite3*& opened, int flags) {
    Check(opened, sqlite3_open_v2((Files::DataFolder() / file).c_str(), &opened, flags, nullptr));
    sqlite3_busy_timeout(opened, kPatience);
  };
  try {
    // Without the flag to create it, a missing source is an error and not an empty file that gets
    // copied.
    open(from, source, SQLITE_OPEN_READWRITE);
    open(to, copy, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE);
    // SQLite's backup also takes in what is still in the source's log of changes, which a plain
    // copy of the file would miss.
    sqlite3_backup* backup = sqlite3_backup_init(copy, "main", source, "main");
    sqlite3_backup_step(backup, -1);
    Check(copy, sqlite3_backup_finish(backup));
  } catch (const DeviceFault& fault) {
    sqlite3_close(copy);
    sqlite3_close(source);
    throw DeviceFault(fault.trouble, from.string() + " can't be copied: " + fault.what() + ".");
  }
  sqlite3_close(copy);
  sqlite3_close(source);
}

bool Database::HasAny(const Files::Path& file, Sql sql) {
  sqlite3* opened = nullptr;
  sqlite3_stmt* question = nullptr;
  const Files::Path path = Files::DataFolder() / file;
  // Whatever fails on the way, be it a missing file or a missing table, counts as having none. The
  // file is not created by asking.
  const bool hasAny = sqlite3_open_v2(path.c_str(), &opened, SQLITE_OPEN_READWRITE, nullptr) == SQLITE_OK &&
                      sqlite3_prepare_v2(opened, sql.text, -1, &question, nullptr) == SQLITE_OK &&
                      sqlite3_step(question) == SQLITE_ROW;
  sqlite3_finalize(question);
  // SQLite can hand out a connection even when opening fails, so it is closed in either case; null
  // is fine for both calls.
  sqlite3_close(opened);
  return hasAny;
}

// The log of changes belongs to this file alone.
void Database::SetAside(const Files::Path& file) {
  Files::Path aside = Files::SetAside(file);
  std::error_code none;
  // A new file under the old name would otherwise find this log beside it. Often there is no log,
  // so an error is ignored.
  std::filesystem::rename((Files::DataFolder() / file).string() + "-wal", aside.string() + "-wal", none);
}

Database::Rows Database::Query(Sql sql, Parameters parameters) {
  // Two `Rows` of the same SQL must not live at once, for they would share one statement and its
  // position.
  sqlite3_stmt*& statement = m_Statements[sql.text];
  if (!statement) Check(m_File, sqlite3_prepare_v2(m_File, sql.text, -1, &statement, nullptr));
  int place = 0;
  // Places count from 1. A reset keeps old values, so a caller must pass all parameters each time,
  // or those of the last call remain.
  for (const Parameter& parameter : parameters) Check(m_File, std::visit(Binder{statement, ++place}, parameter.value));
  return Rows(statement);
}

int Database::Run(Sql sql, Parameters parameters) {
  for (Rows rows = Query(sql, parameters); rows.Next();) {}
  // SQLite counts the rows of the latest INSERT, UPDATE or DELETE; after any other statement this
  // number is left over from an earlier one.
  return sqlite3_changes(m_File);
}

int64_t Database::Number(Sql sql, Parameters parameters) {
  Rows rows = Query(sql, parameters);
  // No row and a NULL both give 0.
  return rows.Next() ? rows.IntAt(0) : 0;
}

void Database::Commit() {
  int hasMoved = 0;
  // On some systems an open file can still be written after it was deleted, and the commit would
  // seem to succeed while its data is lost. The transaction stays open when this throws, for
  // `RollBack` to end.
  sqlite3_file_control(m_File, nullptr, SQLITE_FCNTL_HAS_MOVED, &hasMoved);
  if (hasMoved) throw DeviceFault(DeviceTrouble::NoFolder, "The backend's file has been deleted or moved.");
  Run("COMMIT");
}

void Database::RollBack() {
  // After some errors, such as a full disk, SQLite may have rolled back by itself, and a second
  // ROLLBACK would fail. Nothing here throws, so it can be called while another fault is being
  // handled.
  if (!sqlite3_get_autocommit(m_File)) sqlite3_exec(m_File, "ROLLBACK", nullptr, nullptr, nullptr);
}

}  // namespace game::tessel
