import Capacitor
import UIKit
import UserNotifications

/// The system hands over the device's id for notifications, and the plugin waits for it.
extension AppDelegate {
    @objc func application(_ application: UIApplication, didRegisterForRemoteNotificationsWithDeviceToken deviceToken: Data) {
        NotificationCenter.default.post(name: .capacitorDidRegisterForRemoteNotifications, object: deviceToken)
    }

    @objc func application(_ application: UIApplication, didFailToRegisterForRemoteNotificationsWithError error: Error) {
        NotificationCenter.default.post(name: .capacitorDidFailToRegisterForRemoteNotifications, object: error)
    }
}

/// Takes the tap on a notification that starts the app, and hands it to Capacitor's bridge, which takes all others. There is no bridge before the web view.
final class FirstTap: NSObject, UNUserNotificationCenterDelegate {
    private static let shared = FirstTap()
    private var tap: UNNotificationResponse?

    /// The system wants to know who takes the tap before the app's start has ended.
    static func expect() {
        UNUserNotificationCenter.current().delegate = shared
    }

    func userNotificationCenter(_ center: UNUserNotificationCenter, didReceive response: UNNotificationResponse, withCompletionHandler completionHandler: @escaping () -> Void) {
        tap = response
        NotificationCenter.default.addObserver(self, selector: #selector(handOver), name: .capacitorViewDidAppear, object: nil)
        completionHandler()
    }

    /// The bridge has taken this object's place by now.
    @objc private func handOver() {
        NotificationCenter.default.removeObserver(self)
        let center = UNUserNotificationCenter.current()
        center.delegate?.userNotificationCenter?(center, didReceive: tap!, withCompletionHandler: {})
    }
}
