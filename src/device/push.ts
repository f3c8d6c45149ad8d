// Messages that the server pushes to the device. A desktop browser gets none.
import { Capacitor } from '@capacitor/core';
import { PushNotifications, type PushNotificationSchema } from '@capacitor/push-notifications';
import { Badge } from '@capawesome/capacitor-badge';

/** A message, and whether it came while the app was in the foreground. If not, the user has tapped it. */
export interface PushMessage {
  readonly title: string;
  readonly message: string;
  readonly additionalData: Readonly<Record<string, unknown>> & { readonly foreground: boolean };
}

const supported = Capacitor.isPluginAvailable('PushNotifications'); // an app for Android that was made without Google's file has no plugin, either

/** Whether the user allows notifications. */
export const isPushGranted = async (): Promise<boolean> => supported && (await PushNotifications.checkPermissions()).receive === 'granted';

/** Asks the user to allow notifications. The system shows this question only once. */
export const askForPush = async (): Promise<boolean> => supported && (await PushNotifications.requestPermissions()).receive === 'granted';

/** Registers the device. `registered` gets the device's id at the push service now, and again whenever it changes. */
export async function registerPush(registered: (id: string) => void, arrived: (message: PushMessage) => void): Promise<void> {
  if (!supported) return;
  await PushNotifications.removeAllListeners();
  await PushNotifications.addListener('pushNotificationReceived', (notification) => arrived(messageOf(notification, true)));
  await PushNotifications.addListener('pushNotificationActionPerformed', ({ notification }) => arrived(messageOf(notification, false)));
  await PushNotifications.addListener('registration', ({ value }) => registered(value));
  await PushNotifications.addListener('registrationError', console.warn);
  await PushNotifications.register();
}

/** Shows a number on the app's icon. 0 removes it. Without the permission nothing happens: an iPhone would ask for it here, and for the number only. */
export async function setBadge(count: number): Promise<void> {
  const [{ isSupported }, { display }] = await Promise.all([Badge.isSupported(), Badge.checkPermissions()]);
  if (isSupported && display === 'granted') await Badge.set({ count });
}

/** Ends the registration, and removes the notifications that are still shown, with the number on the app's icon. */
export async function unregisterPush(): Promise<void> {
  if (!supported) return;
  await setBadge(0).catch(console.warn); // on iOS the notifications go with it
  if (Capacitor.getPlatform() === 'android') await PushNotifications.removeAllDeliveredNotifications();
  await PushNotifications.unregister();
}

const messageOf = ({ title, body, data }: PushNotificationSchema, foreground: boolean): PushMessage =>
  ({ title: title ?? data.title ?? '', message: body ?? data.message ?? '', additionalData: { ...data, foreground } });
