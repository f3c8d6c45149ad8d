// SQLite as native programs use it. It has a package of its own, because it is compiled when it is installed.
import Native from 'better-sqlite3';

/** The values of one run. This library takes those of numbered parameters by their names. */
const valuesFor = (sql, params) => (sql.includes('?1') ? [Object.fromEntries(params.map((value, i) => [i + 1, value]))] : params);

/** Runs the commands of the app's `Database`. */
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
      for (let run = 0; run < runs; run++) result.changes += statement.run(...valuesFor(sql, params.slice(run * count, (run + 1) * count))).changes;
    }
    return result;
  };
}
