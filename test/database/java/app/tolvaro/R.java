package app.tolvaro;

/** The resources that the app's Java names; `native/check.js` looks whether they are there. */
class R {
    static class color { static int bar; }
    static class string { static int too_old, update; }
}
