package app.tolvaro.database;

import com.getcapacitor.JSObject;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.CapacitorPlugin;
import java.io.File;
import java.io.IOException;
import java.util.HashMap;
import java.util.Map;
import java.util.concurrent.ExecutorService;
import java.util.concurrent.Executors;
import org.json.JSONArray;
import org.json.JSONObject;

/** Runs the app's statements on files in the system's place for databases. */
@CapacitorPlugin(name = "Database")
public class DatabasePlugin extends Plugin {

    private interface Work { JSObject in(Store store) throws Exception; }

    /** A file whose statements run one after another, in a thread of its own. */
    private static class Store {
        final ExecutorService thread = Executors.newSingleThreadExecutor();
        Engine engine;
    }

    /** They outlive the web view and this object: Android may make both anew while the process goes on, and a second connection would find the file locked. */
    private static final Map<File, Store> stores = new HashMap<>();

    /**
     * Must be called first by each page. If the last page has left a transaction open, this undoes it, as closing always does. With `from` a database in the
     * cache folder takes the place of this one.
     */
    @PluginMethod
    public void open(PluginCall call) {
        File file = fileOf(call);
        String from = call.getString("from");
        answer(call, (store) -> {
            if (store.engine != null) store.engine.close();
            store.engine = null;
            file.getParentFile().mkdirs();
            if (from != null) replace(file, new File(getContext().getCacheDir(), from));
            boolean isNew = file.length() == 0;
            store.engine = new Engine(file);
            // Before Android 13 SQLite finds no place for temporary files, and sorting many rows would fail. This counts for all connections.
            store.engine.execute("PRAGMA temp_store_directory = '" + file.getParent() + "'", new JSONArray(), 1);
            return new JSObject().put("isNew", isNew);
        });
    }

    @PluginMethod
    public void execute(PluginCall call) {
        answer(call, (store) -> store.engine.execute(call.getString("sql"), call.getData().getJSONArray("params"), call.getInt("runs", 1)));
    }

    /** Makes a copy of the database in the cache folder, without what the changes delete. */
    @PluginMethod
    public void export(PluginCall call) {
        answer(call, (store) -> {
            File copy = new File(getContext().getCacheDir(), call.getString("copy"));
            copy.delete();
            store.engine.execute("VACUUM INTO ?", new JSONArray().put(copy.getPath()), 1);
            try (Engine other = new Engine(copy)) {
                JSONArray changes = call.getData().getJSONArray("changes");
                for (int i = 0; i < changes.length(); i++) {
                    JSONObject change = changes.getJSONObject(i);
                    other.execute(change.getString("sql"), change.getJSONArray("params"), 1);
                }
                other.execute("VACUUM", new JSONArray(), 1); // so that nothing deleted stays in the file
            }
            return new JSObject();
        });
    }

    /** Moves a database with what SQLite has written beside it. The file itself comes last: without it there is no database. */
    private static void replace(File file, File by) throws IOException {
        for (String end : new String[] { "-journal", "-wal", "" }) {
            File old = new File(file + end);
            File part = new File(by + end);
            if (old.exists() && !old.delete() || part.exists() && !part.renameTo(old)) throw new IOException("Unable to replace " + old);
        }
    }

    private File fileOf(PluginCall call) {
        return getContext().getDatabasePath(call.getString("file"));
    }

    private void answer(PluginCall call, Work work) {
        Store store;
        synchronized (stores) {
            store = stores.computeIfAbsent(fileOf(call), (file) -> new Store());
        }
        store.thread.execute(() -> {
            try {
                call.resolve(work.in(store));
            } catch (Throwable error) { // also an OutOfMemoryError: a call without an answer would block the app for ever
                call.reject(String.valueOf(error.getMessage()).replaceFirst("^Error code: \\d+, message: ", ""));
            }
        });
    }
}
