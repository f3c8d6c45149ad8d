package android.webkit;

public abstract class WebSettings {
    public abstract void setTextZoom(int percent);
    public abstract void setDefaultFontSize(int size);
}
