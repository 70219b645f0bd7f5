/*
 * Holds the SQL that lays out the store. The tables of kLaterTables can be asked for again at any
 * time, and kLacksDevices makes sense only after them: without a receipts table it would also
 * answer 1. The players view reads names straight out of the packed records, so it relies on ids
 * of 12 characters, which MessagePack marks with AC. If C0 AC is found at byte 30, the id fills 32
 * to 43 and the name's header is at 44; the name starts at 45, or at 46 when a D9 header brings a
 * length byte.
 */
#pragma once

namespace game::tessel {

// Records are stored whole, in MessagePack; columns of their own have only what is searched by.
inline constexpr int kTablesVersion = 1;
inline constexpr const char* kTables = R"(
  BEGIN;
  CREATE TABLE users (id TEXT PRIMARY KEY, record BLOB NOT NULL);
  CREATE TABLE identities (kind INTEGER, value TEXT, user TEXT NOT NULL, PRIMARY KEY (kind, value)) WITHOUT ROWID;
  CREATE TABLE saves (user TEXT, key TEXT, value BLOB NOT NULL, PRIMARY KEY (user, key));

  CREATE TABLE events (number INTEGER PRIMARY KEY, user TEXT NOT NULL, name TEXT NOT NULL, utc INTEGER NOT NULL,
                       parameters TEXT NOT NULL);
  CREATE INDEX events_of_user ON events (user, name);

  CREATE TABLE mail (number INTEGER PRIMARY KEY, owner TEXT NOT NULL, box INTEGER NOT NULL, partner TEXT NOT NULL,
                     message BLOB NOT NULL);
  CREATE INDEX mail_of_owner ON mail (owner, box);

  CREATE TABLE codes (book TEXT, code TEXT, meaning TEXT NOT NULL, maker TEXT NOT NULL, PRIMARY KEY (book, code),
                      UNIQUE (book, meaning));
  CREATE INDEX codes_of_maker ON codes (maker);

  CREATE TABLE scores (board TEXT, period INTEGER, user TEXT, score REAL NOT NULL, PRIMARY KEY (board, period, user))
    WITHOUT ROWID;
  CREATE TABLE descriptions (user TEXT PRIMARY KEY, record BLOB NOT NULL) WITHOUT ROWID;

  PRAGMA user_version = 1;
  COMMIT;
)";

// Made where they are missing. Versions of the game that know none of them pass them over.
inline constexpr const char* kLaterTables = R"(
  CREATE TABLE IF NOT EXISTS receipts (number INTEGER PRIMARY KEY, user TEXT NOT NULL, receipt TEXT NOT NULL,
                                       request INTEGER NOT NULL, reply INTEGER NOT NULL, answer BLOB NOT NULL,
                                       UNIQUE (user, receipt, request));
  CREATE TABLE IF NOT EXISTS live_groups (id TEXT PRIMARY KEY, record BLOB NOT NULL) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS banned (user TEXT PRIMARY KEY) WITHOUT ROWID;  -- who has a ban in his record

  -- For whoever looks for a player. His name follows his second id, and is followed by the byte of what is absent, which
  -- no text has.
  CREATE VIEW IF NOT EXISTS players AS
    SELECT id AS user, CAST(substr(name, 1, instr(name, x'C0') - 1) AS TEXT) AS display_name
    FROM (SELECT id, substr(record, start + 1 + (substr(record, start, 1) = x'D9')) AS name
          FROM (SELECT id, record, instr(record, CAST(x'C0AC' || id AS BLOB)) + 14 AS start FROM users));
)";

// At first receipts didn't tell a player's devices apart.
inline constexpr const char* kLacksDevices =
    "SELECT count(*) = 0 FROM pragma_table_info('receipts') WHERE name = 'device'";
// Only for when kLacksDevices gives 1, since SQLite refuses to add a column twice. Rows already
// there get a null device.
inline constexpr const char* kAddDevices = "ALTER TABLE receipts ADD COLUMN device TEXT";

}  // namespace game::tessel
