// SQLite as a program of its own has it: a package apart, because it is compiled where it is installed.
import Native from 'better-sqlite3';

/** What the app's `Database` sends its commands to. */
export function open(path) {
  const connection = new Native(path);
  for (const pragma of ['journal_mode = WAL', 'synchronous = FULL', 'cache_size = -32768', 'foreign_keys = OFF']) connection.pragma(pragma);
  const statements = new Map();
  return async (_job, { sql, params = [], runs = 1 }) => {
    const statement = statements.get(sql) ?? connection.prepare(sql);
    statements.set(sql, statement);
    const result = { columns: [], values: [], changes: 0, written: [] };
    if (statement.reader) {
      result.columns = statement.columns().map(({ name }) => name);
      result.values = statement.raw().all(...params).flat();
    } else {
      const count = params.length / runs;
      for (let run = 0; run < runs; run++) result.changes += statement.run(...params.slice(run * count, (run + 1) * count)).changes;
    }
    return result;
  };
}
