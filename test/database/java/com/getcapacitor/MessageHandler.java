package com.getcapacitor;

import java.util.function.Consumer;

/** Sends the answers of the plugin. With it Capacitor's own PluginCall works outside of a phone. */
public class MessageHandler {
    private final Consumer<String> send;

    public MessageHandler(Consumer<String> send) { this.send = send; }

    void sendResponseMessage(PluginCall call, PluginResult result, PluginResult error) {
        PluginResult answer = new PluginResult().put("callbackId", call.getCallbackId()).put("success", error == null);
        send.accept((error == null ? answer.put("data", result) : answer.put("error", error)).toString());
    }
}

class Logger {
    static String tags(String... tags) { return String.join("/", tags); }
    static void error(String tag, String message, Throwable error) { error.printStackTrace(); }
}
