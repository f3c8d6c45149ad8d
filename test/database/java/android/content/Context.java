package android.content;

import android.content.pm.PackageManager;
import android.content.res.Resources;
import java.io.File;

/** With the two places of a phone that the plugin uses. */
public class Context {
    private final File databases, cache;

    public Context(File databases, File cache) {
        this.databases = databases;
        this.cache = cache;
    }

    public File getDatabasePath(String name) { return new File(databases, name); }
    public File getCacheDir() {
        cache.mkdirs();
        return cache;
    }

    public PackageManager getPackageManager() { return null; }
    public Resources getResources() { return null; }
    public int getColor(int id) { return 0; }
    public String getString(int id, Object... parts) { return null; }
    public void startActivity(Intent intent) { }
}
