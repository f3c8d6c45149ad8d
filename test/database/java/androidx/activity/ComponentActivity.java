package androidx.activity;

import android.content.Context;
import android.content.res.Configuration;
import android.os.Bundle;
import android.view.View;
import android.view.Window;

public class ComponentActivity extends Context {
    public ComponentActivity() { super(null, null); }
    protected void onCreate(Bundle state) { }
    public void onConfigurationChanged(Configuration configuration) { }
    public void setContentView(View view) { }
    public Window getWindow() { return null; }
    public void finish() { }
}
