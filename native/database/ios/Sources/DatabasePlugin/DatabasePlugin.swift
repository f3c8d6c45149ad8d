import Capacitor
import Foundation
import SQLite3

/// Runs the app's statements on files in the place where phones keep databases.
@objc(DatabasePlugin)
public class DatabasePlugin: CAPPlugin, CAPBridgedPlugin {
    public let identifier = "DatabasePlugin"
    public let jsName = "Database"
    public let pluginMethods: [CAPPluginMethod] = [
        CAPPluginMethod(name: "open", returnType: CAPPluginReturnPromise),
        CAPPluginMethod(name: "execute", returnType: CAPPluginReturnPromise),
        CAPPluginMethod(name: "export", returnType: CAPPluginReturnPromise)
    ]

    /// A file whose statements run one after another, in a thread of its own.
    private final class Store {
        let queue = DispatchQueue(label: "database", autoreleaseFrequency: .workItem)
        var engine: Engine?

        func open() throws -> Engine {
            guard let engine else { throw Failure(errorDescription: "The database must be opened first") }
            return engine
        }
    }

    /// They outlive this object, because a second connection would find the file locked.
    private static var stores: [String: Store] = [:]
    private static let storesLock = NSLock()

    /// Must be called first by each page. If the last page has left a transaction open, this undoes it, as closing always does. With `from` a database in the
    /// cache folder takes the place of this one.
    @objc func open(_ call: CAPPluginCall) {
        answer(call) { store, options in
            store.engine = nil
            let file = try Self.place(options["file"] as? String ?? "")
            if let from = options["from"] as? String { try Self.replace(file, by: Self.folder(.cachesDirectory).appendingPathComponent(from)) }
            let size = try? FileManager.default.attributesOfItem(atPath: file.path)[.size] as? Int
            store.engine = try Self.openEngine(file)
            return ["isNew": (size ?? 0) == 0]
        }
    }

    @objc func execute(_ call: CAPPluginCall) {
        answer(call) { store, options in
            try store.open().execute(options["sql"] as? String ?? "", options["params"] as? [Any] ?? [], runs: options["runs"] as? Int ?? 1)
        }
    }

    /// Puts a copy of the database into the cache folder, without what the changes delete.
    @objc func export(_ call: CAPPluginCall) {
        answer(call) { store, options in
            let copy = Self.folder(.cachesDirectory).appendingPathComponent(options["copy"] as? String ?? "")
            try store.open().export(to: copy.path, changes: options["changes"] as? [[String: Any]] ?? [])
            return [:]
        }
    }

    private func answer(_ call: CAPPluginCall, _ work: @escaping (Store, [AnyHashable: Any]) throws -> [String: Any]) {
        let name = call.options["file"] as? String ?? ""
        Self.storesLock.lock()
        let store = Self.stores[name] ?? Store()
        Self.stores[name] = store
        Self.storesLock.unlock()
        store.queue.async {
            do { call.resolve(try work(store, call.options)) } catch { call.reject(error.localizedDescription) }
        }
    }

    /// Where an older app has left the file, or else the place that it used last.
    private static func place(_ name: String) throws -> URL {
        let own = folder(.libraryDirectory).appendingPathComponent("LocalDatabase")
        try FileManager.default.createDirectory(at: own, withIntermediateDirectories: true)
        try keepOutOfBackups(own) // also what SQLite writes beside the file
        let places = [own, folder(.libraryDirectory), folder(.documentDirectory)].map { $0.appendingPathComponent(name) }
        return places.first { FileManager.default.fileExists(atPath: $0.path) } ?? places[0]
    }

    /// The file can also be used while the phone is locked.
    private static func openEngine(_ file: URL) throws -> Engine {
        let engine = try Engine(file.path, protection: SQLITE_OPEN_FILEPROTECTION_COMPLETEUNTILFIRSTUSERAUTHENTICATION)
        try FileManager.default.setAttributes([.protectionKey: FileProtectionType.completeUntilFirstUserAuthentication], ofItemAtPath: file.path)
        try keepOutOfBackups(file)
        return engine
    }

    /// Another phone with a copy of the data would give its documents the same numbers.
    private static func keepOutOfBackups(_ place: URL) throws {
        var place = place, values = URLResourceValues()
        values.isExcludedFromBackup = true
        try place.setResourceValues(values)
    }

    /// Moves a database with what SQLite has written beside it. The file itself comes last: without it there is no database.
    private static func replace(_ file: URL, by other: URL) throws {
        for end in ["-journal", "-wal", ""] {
            let old = file.path + end, part = other.path + end
            if FileManager.default.fileExists(atPath: old) { try FileManager.default.removeItem(atPath: old) }
            if FileManager.default.fileExists(atPath: part) { try FileManager.default.moveItem(atPath: part, toPath: old) }
        }
    }

    private static func folder(_ directory: FileManager.SearchPathDirectory) -> URL {
        FileManager.default.urls(for: directory, in: .userDomainMask)[0]
    }
}
