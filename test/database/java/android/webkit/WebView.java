package android.webkit;

import android.content.pm.PackageInfo;

public class WebView {
    public static PackageInfo getCurrentWebViewPackage() { return null; }
    public WebSettings getSettings() { return null; }
}
