/** How SQLite works with the app's file, in a browser and on a phone. */
export const pragmas = [
  'locking_mode = EXCLUSIVE', 'journal_mode = WAL', 'synchronous = FULL', 'cache_size = -32768', 'foreign_keys = OFF',
  'wal_autocheckpoint = 8000', // during a download many pages change again and again, and this way each is copied into the database only once
];
