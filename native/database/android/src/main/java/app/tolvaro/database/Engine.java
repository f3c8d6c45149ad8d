package app.tolvaro.database;

import androidx.sqlite.SQLiteConnection;
import androidx.sqlite.SQLiteStatement;
import androidx.sqlite.driver.bundled.BundledSQLiteDriver;
import com.getcapacitor.JSObject;
import java.io.File;
import java.util.LinkedHashMap;
import java.util.Map;
import org.json.JSONArray;
import org.json.JSONException;
import org.json.JSONObject;

/** A connection to SQLite with its prepared statements. It is used in one thread only. */
class Engine implements AutoCloseable {

    private static final int MAX_STATEMENTS = 200;

    private final SQLiteConnection connection;
    /** The last used ones are at the end. */
    private final Map<String, SQLiteStatement> statements = new LinkedHashMap<>(16, 0.75f, true);

    Engine(File file) {
        connection = new BundledSQLiteDriver().open(file.getPath());
    }

    /** Runs a statement several times, each time with the next parameters. The values of all rows come one after another. */
    JSObject execute(String sql, JSONArray params, int runs) throws JSONException {
        SQLiteStatement statement = prepare(sql);
        JSONArray values = new JSONArray();
        long before = totalChanges();
        int count = params.length() / runs;
        try {
            for (int run = 0; run < runs; run++) {
                for (int i = 0; i < count; i++) bind(statement, i + 1, params.get(run * count + i));
                while (statement.step()) for (int i = 0, width = statement.getColumnCount(); i < width; i++) add(values, statement, i);
                statement.reset();
            }
        } catch (Throwable error) {
            forget(sql); // it may still be running
            throw error;
        }
        statement.clearBindings();
        JSONArray columns = new JSONArray();
        for (int i = 0; i < statement.getColumnCount(); i++) columns.put(statement.getColumnName(i)); // after the run, because a changed table changes them
        return new JSObject().put("columns", columns).put("values", values).put("changes", totalChanges() - before);
    }

    @Override
    public void close() {
        for (SQLiteStatement statement : statements.values()) statement.close();
        statements.clear();
        connection.close();
    }

    private SQLiteStatement prepare(String sql) {
        SQLiteStatement statement = statements.get(sql);
        if (statement != null) return statement;
        if (statements.size() >= MAX_STATEMENTS) forget(statements.keySet().iterator().next());
        statement = connection.prepare(sql);
        statements.put(sql, statement);
        return statement;
    }

    private void forget(String sql) {
        statements.remove(sql).close();
    }

    private long totalChanges() {
        SQLiteStatement statement = prepare("SELECT total_changes()");
        statement.step();
        long changes = statement.getLong(0);
        statement.reset();
        return changes;
    }

    private static void bind(SQLiteStatement statement, int i, Object value) throws JSONException {
        if (value instanceof Integer || value instanceof Long) statement.bindLong(i, ((Number) value).longValue());
        else if (value instanceof Number) statement.bindDouble(i, ((Number) value).doubleValue());
        else if (value instanceof String) statement.bindText(i, (String) value);
        else if (value == JSONObject.NULL) statement.bindNull(i);
        else throw new JSONException("No value for a statement: " + value);
    }

    private static void add(JSONArray values, SQLiteStatement statement, int i) throws JSONException {
        switch (statement.getColumnType(i)) { // SQLite's numbers: 1 is an integer, 2 a float, 3 a text
            case 1: values.put(statement.getLong(i)); break;
            case 2: values.put(statement.getDouble(i)); break; // refuses an infinite number, which JSON can't express
            case 3: values.put(statement.getText(i)); break;
            default: values.put(JSONObject.NULL);
        }
    }
}
