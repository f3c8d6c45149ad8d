package app.tolvaro.database;

import android.content.Context;
import com.getcapacitor.JSObject;
import com.getcapacitor.MessageHandler;
import com.getcapacitor.PluginCall;
import java.io.BufferedReader;
import java.io.File;
import java.io.FileDescriptor;
import java.io.FileOutputStream;
import java.io.IOException;
import java.io.InputStreamReader;
import java.io.PrintStream;
import java.nio.charset.StandardCharsets;
import org.json.JSONException;

/** Runs the plugin without a phone. It reads calls from the standard input and writes the answers to the standard output, a line each. */
class Phone {
    public static void main(String[] arguments) throws IOException, JSONException {
        BufferedReader in = new BufferedReader(new InputStreamReader(System.in, StandardCharsets.UTF_8));
        PrintStream out = new PrintStream(new FileOutputStream(FileDescriptor.out), false, StandardCharsets.UTF_8);
        MessageHandler answers = new MessageHandler((answer) -> {
            synchronized (out) {
                out.println(answer);
                out.flush();
            }
        });
        for (String line; (line = in.readLine()) != null;) {
            JSObject message = new JSObject(line);
            DatabasePlugin plugin = new DatabasePlugin();
            plugin.context = new Context(new File(message.getString("databases")), new File(message.getString("cache")));
            PluginCall call = new PluginCall(answers, "Database", message.getString("callbackId"), message.getString("method"), message.getJSObject("options"));
            switch (call.getMethodName()) {
                case "open" -> plugin.open(call);
                case "execute" -> plugin.execute(call);
                case "export" -> plugin.export(call);
            }
        }
        System.exit(0);
    }
}
