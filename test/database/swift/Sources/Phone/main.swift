// Runs the plugin without an iPhone. It reads calls from the standard input and writes the answers to the standard output, a line each, as Phone.java does.
import Foundation

var engines: [String: Engine] = [:]

func answer(_ method: String, _ options: [String: Any], databases: String, cache: String) throws -> [String: Any] {
    let path = "\(databases)/\(options["file"] as! String)"
    switch method {
    case "open":
        engines[path] = nil
        let isNew = (try? FileManager.default.attributesOfItem(atPath: path)[.size] as? Int) ?? 0 == 0
        engines[path] = try Engine(path)
        return ["isNew": isNew]
    case "execute":
        return try engines[path]!.execute(options["sql"] as! String, options["params"] as! [Any], runs: options["runs"] as! Int)
    default:
        try engines[path]!.export(to: "\(cache)/\(options["copy"] as! String)", changes: options["changes"] as! [[String: Any]])
        return [:]
    }
}

while let line = readLine() {
    let message = try JSONSerialization.jsonObject(with: Data(line.utf8)) as! [String: Any]
    var reply: [String: Any] = ["callbackId": message["callbackId"]!, "success": true]
    do {
        reply["data"] = try answer(message["method"] as! String, message["options"] as! [String: Any], databases: message["databases"] as! String, cache: message["cache"] as! String)
    } catch {
        reply["success"] = false
        reply["error"] = ["message": error.localizedDescription]
    }
    FileHandle.standardOutput.write(try JSONSerialization.data(withJSONObject: reply) + Data("\n".utf8))
}
