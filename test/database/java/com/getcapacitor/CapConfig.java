package com.getcapacitor;

import android.content.Context;

public class CapConfig {
    public static CapConfig loadDefault(Context context) { return null; }
    public int getMinWebViewVersion() { return 0; }
    public int getMinHuaweiWebViewVersion() { return 0; }
}
