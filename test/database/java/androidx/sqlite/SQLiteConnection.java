package androidx.sqlite;

public interface SQLiteConnection extends AutoCloseable {
    SQLiteStatement prepare(String sql);
    boolean inTransaction();
    @Override void close();
}
