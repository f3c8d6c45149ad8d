import Foundation
import SQLite3

struct Failure: LocalizedError { let errorDescription: String? }

/// A connection to SQLite with its prepared statements. It is used in one thread only.
final class Engine {
    private static let maxStatements = 200
    private static let copied = unsafeBitCast(-1, to: sqlite3_destructor_type.self)
    private var db: OpaquePointer?
    private var statements: [String: OpaquePointer] = [:]

    /// `protection` is what the system's SQLite wants to know about the phone's lock.
    init(_ path: String, protection: Int32 = 0) throws {
        guard sqlite3_open_v2(path, &db, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | protection, nil) == SQLITE_OK else { throw failure() }
        addConcatWs()
    }

    /// Undoes a transaction that is open.
    deinit {
        forgetStatements()
        sqlite3_close_v2(db)
    }

    /// Runs a statement several times, each time with the next parameters. The values of all rows come one after another.
    func execute(_ sql: String, _ params: [Any] = [], runs: Int = 1) throws -> [String: Any] {
        let statement = try prepare(sql)
        defer { sqlite3_clear_bindings(statement) }
        let before = sqlite3_total_changes(db)
        let count = params.count / runs
        var values: [Any] = []
        for run in 0..<runs {
            defer { sqlite3_reset(statement) }
            for i in 0..<count { try bind(statement, Int32(i + 1), params[run * count + i]) }
            var code = sqlite3_step(statement)
            while code == SQLITE_ROW {
                for i in 0..<sqlite3_column_count(statement) { values.append(try value(statement, i)) }
                code = sqlite3_step(statement)
            }
            guard code == SQLITE_DONE else { throw failure() }
        }
        let columns = (0..<sqlite3_column_count(statement)).map { String(cString: sqlite3_column_name(statement, $0)) }
        return ["columns": columns, "values": values, "changes": Int(sqlite3_total_changes(db) &- before)]
    }

    /// Makes a copy of the database without what the changes delete.
    func export(to copy: String, changes: [[String: Any]]) throws {
        try? FileManager.default.removeItem(atPath: copy)
        _ = try execute("VACUUM INTO ?", [copy])
        let other = try Engine(copy)
        for change in changes { _ = try other.execute(change["sql"] as? String ?? "", change["params"] as? [Any] ?? []) }
        _ = try other.execute("VACUUM") // so that nothing deleted stays in the file
    }

    private func prepare(_ sql: String) throws -> OpaquePointer {
        if let known = statements[sql] { return known }
        if statements.count >= Self.maxStatements { forgetStatements() }
        var statement: OpaquePointer?
        guard sqlite3_prepare_v2(db, sql, -1, &statement, nil) == SQLITE_OK, let statement else { throw failure() }
        statements[sql] = statement
        return statement
    }

    private func forgetStatements() {
        for statement in statements.values { sqlite3_finalize(statement) }
        statements = [:]
    }

    private func bind(_ statement: OpaquePointer, _ i: Int32, _ value: Any) throws {
        let code: Int32
        switch value {
        case is NSNull: code = sqlite3_bind_null(statement, i)
        case let text as String:
            // With its length, because a text may contain a zero.
            code = text.utf8CString.withUnsafeBufferPointer { sqlite3_bind_text(statement, i, $0.baseAddress, Int32($0.count - 1), Self.copied) }
        case let number as NSNumber: // the web view makes every number a double, and a column of texts would get "260.0"
            let double = number.doubleValue
            code = abs(double) <= 9_007_199_254_740_991 && double.rounded() == double
                ? sqlite3_bind_int64(statement, i, Int64(double)) : sqlite3_bind_double(statement, i, double)
        default: throw Failure(errorDescription: "No value for a statement: \(value)")
        }
        guard code == SQLITE_OK else { throw failure() }
    }

    private func value(_ statement: OpaquePointer, _ i: Int32) throws -> Any {
        switch sqlite3_column_type(statement, i) {
        case SQLITE_INTEGER: return NSNumber(value: sqlite3_column_int64(statement, i))
        case SQLITE_FLOAT:
            let double = sqlite3_column_double(statement, i)
            guard double.isFinite else { throw Failure(errorDescription: "JSON can't express \(double)") } // the app would get an answer without any values
            return NSNumber(value: double)
        case SQLITE_TEXT:
            guard let text = sqlite3_column_text(statement, i) else { throw failure() } // out of memory
            return String(decoding: UnsafeBufferPointer(start: text, count: Int(sqlite3_column_bytes(statement, i))), as: UTF8.self)
        default: return NSNull()
        }
    }

    private func failure() -> Failure { Failure(errorDescription: String(cString: sqlite3_errmsg(db))) }

    /// SQLite has this function since 3.44, and an iPhone may have an older one.
    private func addConcatWs() {
        sqlite3_create_function_v2(db, "concat_ws", -1, SQLITE_UTF8 | SQLITE_DETERMINISTIC, nil, { context, count, values in
            let texts = (0..<Int(count)).map { sqlite3_value_text(values![$0]).map { String(cString: $0) } }
            guard let between = texts.first ?? nil else { return sqlite3_result_null(context) }
            sqlite3_result_text(context, texts.dropFirst().compactMap { $0 }.joined(separator: between), -1, Engine.copied)
        }, nil, nil, nil)
    }
}
