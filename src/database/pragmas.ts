// How SQLite works with the files of the app, in a browser and on a phone.

/** What was reported as stored is there, whatever happens then. Only one connection uses a file. */
const safely = [
  'busy_timeout = 5000', // an app that was killed may be just ending
  'locking_mode = EXCLUSIVE', 'synchronous = FULL', 'fullfsync = ON',
];

export const forDatabase = [
  ...safely, 'journal_mode = WAL', 'cache_size = -32768', 'foreign_keys = OFF',
  'wal_autocheckpoint = 8000', // during a download many pages change again and again, and this way each is copied into the database only once
  'journal_size_limit = 33554432', // otherwise the log of a large upgrade stays as large as the database, because phones never close it
];

/** A small file, in which nothing stays that was deleted. */
export const forKeys = [...safely, 'journal_mode = TRUNCATE', 'secure_delete = ON'];
