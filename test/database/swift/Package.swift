// swift-tools-version: 5.9
// Runs the iPhone's half of the plugin on Linux, with Debian's packages swiftlang and libsqlite3-dev. After a change in its Swift, run
// `swift build` here, and then in the main folder: PLUGIN=test/database/swift/.build/debug/Phone npx vitest run --project phone
import PackageDescription

let package = Package(name: "Phone", targets: [
    .systemLibrary(name: "SQLite3"),
    .executableTarget(name: "Phone", dependencies: ["SQLite3"])
])
