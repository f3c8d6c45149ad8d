package app.tolvaro;

import android.content.Intent;
import android.content.pm.PackageInfo;
import android.content.res.Configuration;
import android.net.Uri;
import android.os.Build;
import android.os.Bundle;
import android.view.View;
import android.webkit.CookieManager;
import android.webkit.WebSettings;
import android.webkit.WebView;
import androidx.activity.EdgeToEdge;
import androidx.appcompat.app.AlertDialog;
import androidx.core.view.ViewCompat;
import com.getcapacitor.BridgeActivity;
import com.getcapacitor.CapConfig;

public class MainActivity extends BridgeActivity {

    @Override
    protected void onCreate(Bundle savedInstanceState) {
        super.onCreate(savedInstanceState);
        if (Build.VERSION.SDK_INT < Build.VERSION_CODES.R) {
            // Up to Android 10 the system itself makes the page lower for the keyboard. Capacitor would do so once more, and nothing of the page would be left.
            ViewCompat.setOnApplyWindowInsetsListener(getWindow().getDecorView(), null);
            getWindow().setStatusBarColor(getColor(R.color.bar));
            getWindow().setNavigationBarColor(getColor(R.color.bar));
        } else {
            EdgeToEdge.enable(this);
        }
    }

    @Override
    protected void load() {
        config = CapConfig.loadDefault(this);
        PackageInfo webView = WebView.getCurrentWebViewPackage();
        int oldest = webView.packageName.equals("com.huawei.webview") ? config.getMinHuaweiWebViewVersion() : config.getMinWebViewVersion();
        if (Integer.parseInt(webView.versionName.split("\\D")[0]) < oldest) {
            askForUpdate(webView);
            return;
        }
        super.load();
        setTextSize(getResources().getConfiguration());
        CookieManager.getInstance().setAcceptThirdPartyCookies(bridge.getWebView(), true); // for the reception page, which is shown in a frame
    }

    /** In a web view that is too old, the app would show nothing. */
    private void askForUpdate(PackageInfo webView) {
        setContentView(new View(this));
        Uri store = Uri.parse("https://play.google.com/store/apps/details?id=" + webView.packageName);
        new AlertDialog.Builder(this)
            .setMessage(getString(R.string.too_old, webView.applicationInfo.loadLabel(getPackageManager())))
            .setPositiveButton(R.string.update, (dialog, button) -> startActivity(new Intent(Intent.ACTION_VIEW, store)))
            .setOnDismissListener((dialog) -> finish())
            .show();
    }

    /** Text gets the size that the user has just chosen. Otherwise Android would start the app anew, and what he was writing would be lost. */
    @Override
    public void onConfigurationChanged(Configuration configuration) {
        super.onConfigurationChanged(configuration);
        if (bridge != null) setTextSize(configuration);
    }

    /** The app's layout grows with the text. Android itself enlarges only the letters, which then have no room. */
    private void setTextSize(Configuration configuration) {
        WebSettings settings = bridge.getWebView().getSettings();
        settings.setTextZoom(100);
        settings.setDefaultFontSize(Math.round(configuration.fontScale * 16));
    }
}
