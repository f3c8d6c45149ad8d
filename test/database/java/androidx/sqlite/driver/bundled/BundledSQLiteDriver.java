package androidx.sqlite.driver.bundled;

import androidx.sqlite.SQLiteConnection;
import androidx.sqlite.SQLiteStatement;

/** In place of Google's driver: the same calls of SQLite behind the same interface. They are in sqlite.c. */
public class BundledSQLiteDriver {
    static { System.load(System.getProperty("sqlite")); }

    public SQLiteConnection open(String path) { return new Connection(open0(path)); }

    private record Connection(long db) implements SQLiteConnection {
        public SQLiteStatement prepare(String sql) { return new Statement(prepare0(db, sql)); }
        public void close() { close0(db); }
    }

    private record Statement(long s) implements SQLiteStatement {
        public void bindLong(int i, long value) { bindLong0(s, i, value); }
        public void bindDouble(int i, double value) { bindDouble0(s, i, value); }
        public void bindText(int i, String value) { bindText0(s, i, value); }
        public void bindNull(int i) { bindNull0(s, i); }
        public void clearBindings() { clear0(s); }
        public boolean step() { return step0(s); }
        public void reset() { reset0(s); }
        public int getColumnCount() { return count0(s); }
        public String getColumnName(int i) { return name0(s, i); }
        public int getColumnType(int i) { return type0(s, i); }
        public long getLong(int i) { return long0(s, i); }
        public double getDouble(int i) { return double0(s, i); }
        public String getText(int i) { return text0(s, i); }
        public void close() { finalize0(s); }
    }

    static native long open0(String path);
    static native void close0(long db);
    static native long prepare0(long db, String sql);
    static native void finalize0(long s);
    static native void bindLong0(long s, int i, long value);
    static native void bindDouble0(long s, int i, double value);
    static native void bindText0(long s, int i, String value);
    static native void bindNull0(long s, int i);
    static native void clear0(long s);
    static native boolean step0(long s);
    static native void reset0(long s);
    static native int count0(long s);
    static native String name0(long s, int i);
    static native int type0(long s, int i);
    static native long long0(long s, int i);
    static native double double0(long s, int i);
    static native String text0(long s, int i);
}
