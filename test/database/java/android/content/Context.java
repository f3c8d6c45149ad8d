package android.content;

import java.io.File;

/** The two places of a phone that the plugin uses. */
public record Context(File databases, File cache) {
    public File getDatabasePath(String name) { return new File(databases, name); }
    public File getCacheDir() {
        cache.mkdirs();
        return cache;
    }
}
