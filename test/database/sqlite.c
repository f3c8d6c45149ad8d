// The calls of SQLite for BundledSQLiteDriver.java, with the same arguments and errors as in Google's driver.
#include <jni.h>
#include <sqlite3.h>
#include <stdio.h>

#define F(type, name, ...) JNIEXPORT type JNICALL Java_androidx_sqlite_driver_bundled_BundledSQLiteDriver_##name(JNIEnv *env, jclass type_, __VA_ARGS__)
#define DB ((sqlite3 *) db)
#define S ((sqlite3_stmt *) s)

static void fail(JNIEnv *env, int code, const char *message) {
  char text[2000];
  snprintf(text, sizeof text, "Error code: %d, message: %s", code, message);
  (*env)->ThrowNew(env, (*env)->FindClass(env, "java/lang/RuntimeException"), text);
}

static void check(JNIEnv *env, sqlite3_stmt *s, int code) {
  if (code) fail(env, code, sqlite3_errmsg(sqlite3_db_handle(s)));
}

/* SQLite has this function since 3.44. Android's is newer, and the plugin for iPhones adds it. */
static void concat_ws(sqlite3_context *context, int count, sqlite3_value **values) {
  const char *between = (const char *) sqlite3_value_text(values[0]);
  if (!between) return;
  sqlite3_str *text = sqlite3_str_new(0);
  for (int i = 1, found = 0; i < count; i++) {
    const char *value = (const char *) sqlite3_value_text(values[i]);
    if (value) sqlite3_str_appendf(text, "%s%s", found++ ? between : "", value);
  }
  int length = sqlite3_str_length(text);
  char *result = sqlite3_str_finish(text);
  sqlite3_result_text(context, result ? result : "", length, result ? sqlite3_free : SQLITE_STATIC);
}

F(jlong, open0, jstring path) {
  sqlite3 *db;
  const char *name = (*env)->GetStringUTFChars(env, path, 0);
  int code = sqlite3_open_v2(name, &db, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE, 0);
  (*env)->ReleaseStringUTFChars(env, path, name);
  if (code) fail(env, code, sqlite3_errmsg(db));
  else if (sqlite3_libversion_number() < 3044000) sqlite3_create_function(db, "concat_ws", -1, SQLITE_UTF8 | SQLITE_DETERMINISTIC, 0, concat_ws, 0, 0);
  return (jlong) db;
}
F(void, close0, jlong db) { sqlite3_close_v2(DB); }
F(jlong, prepare0, jlong db, jstring sql) {
  sqlite3_stmt *s = 0;
  jsize length = (*env)->GetStringLength(env, sql);
  const jchar *text = (*env)->GetStringCritical(env, sql, 0);
  int code = sqlite3_prepare16_v2(DB, text, length * 2, &s, 0);
  (*env)->ReleaseStringCritical(env, sql, text);
  if (code) fail(env, code, sqlite3_errmsg(DB));
  return (jlong) s;
}
F(void, finalize0, jlong s) { sqlite3_finalize(S); }
F(void, bindLong0, jlong s, jint i, jlong value) { check(env, S, sqlite3_bind_int64(S, i, value)); }
F(void, bindDouble0, jlong s, jint i, jdouble value) { check(env, S, sqlite3_bind_double(S, i, value)); }
F(void, bindNull0, jlong s, jint i) { check(env, S, sqlite3_bind_null(S, i)); }
F(void, bindText0, jlong s, jint i, jstring value) {
  jsize length = (*env)->GetStringLength(env, value);
  const jchar *text = (*env)->GetStringCritical(env, value, 0);
  int code = sqlite3_bind_text16(S, i, text, length * 2, SQLITE_TRANSIENT);
  (*env)->ReleaseStringCritical(env, value, text);
  check(env, S, code);
}
F(void, clear0, jlong s) { check(env, S, sqlite3_clear_bindings(S)); }
F(jboolean, step0, jlong s) {
  int code = sqlite3_step(S);
  if (code != SQLITE_ROW && code != SQLITE_DONE) check(env, S, code);
  return code == SQLITE_ROW;
}
F(void, reset0, jlong s) { check(env, S, sqlite3_reset(S)); }
F(jint, count0, jlong s) { return sqlite3_column_count(S); }
F(jstring, name0, jlong s, jint i) { return (*env)->NewStringUTF(env, sqlite3_column_name(S, i)); }
F(jint, type0, jlong s, jint i) { return sqlite3_column_type(S, i); }
F(jlong, long0, jlong s, jint i) { return sqlite3_column_int64(S, i); }
F(jdouble, double0, jlong s, jint i) { return sqlite3_column_double(S, i); }
F(jstring, text0, jlong s, jint i) {
  const jchar *text = sqlite3_column_text16(S, i);
  return (*env)->NewString(env, text, sqlite3_column_bytes16(S, i) / 2);
}
