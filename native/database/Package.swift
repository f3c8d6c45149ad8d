// swift-tools-version: 5.9
import PackageDescription

let package = Package(
    name: "TolvaroDatabase",
    platforms: [.iOS(.v16)],
    products: [.library(name: "TolvaroDatabase", targets: ["DatabasePlugin"])],
    dependencies: [.package(name: "capacitor-ios", path: "../../node_modules/@capacitor/ios")],
    targets: [.target(name: "DatabasePlugin", dependencies: [.product(name: "Capacitor", package: "capacitor-ios")], path: "ios/Sources/DatabasePlugin")]
)
