package androidx.sqlite;

public interface SQLiteStatement extends AutoCloseable {
    void bindLong(int index, long value);
    void bindDouble(int index, double value);
    void bindText(int index, String value);
    void bindNull(int index);
    void clearBindings();
    boolean step();
    void reset();
    int getColumnCount();
    String getColumnName(int index);
    int getColumnType(int index);
    long getLong(int index);
    double getDouble(int index);
    String getText(int index);
    @Override void close();
}
