package androidx.sqlite;

public interface SQLiteConnection extends AutoCloseable {
    SQLiteStatement prepare(String sql);
    @Override void close();
}
