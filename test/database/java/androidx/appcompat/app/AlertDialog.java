package androidx.appcompat.app;

import android.content.Context;
import android.content.DialogInterface;

public class AlertDialog {
    public static class Builder {
        public Builder(Context context) { }
        public Builder setMessage(CharSequence text) { return this; }
        public Builder setPositiveButton(int text, DialogInterface.OnClickListener listener) { return this; }
        public Builder setOnDismissListener(DialogInterface.OnDismissListener listener) { return this; }
        public AlertDialog show() { return null; }
    }
}
