// A stand-in for an Android phone or an iPhone: Chromium shows the app, Capacitor's own bridge runs in its page, and the files beside this one answer as the
// sources of the installed plugins do.
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { chromium, type BrowserContext, type FileChooser, type Page, type Route } from 'playwright';
import { chromiumPath } from '../test/chromium.ts';
import { PluginProcess } from '../test/database/plugin.ts';
import { otherApps } from './apps.ts';
import { HOME, pageScript } from './bridge.ts';
import { networkStatus, services } from './device.ts';
import { filesystem } from './files.ts';
import { Rejection, type Handed, type Handset, type Options, type Plugin, type System } from './plugin.ts';
import { passOn, request } from './requests.ts';

interface Call { readonly callbackId: string; readonly pluginId: string; readonly methodName: string; readonly options: Options }

interface Settings {
  /** The address at which the built app is served. */
  readonly app: string;
  /** The folder that gets all data of the phone. With the same folder the same phone is switched on again. */
  readonly folder: string;
  /** Whether there is a window to tap in. */
  readonly isVisible?: boolean;
  readonly size?: { readonly width: number; readonly height: number };
}

const looks = {
  android: { agent: 'Mozilla/5.0 (Linux; Android 15; Pixel 9 Build/AP4A; wv) AppleWebKit/537.36 (KHTML, like Gecko) Version/4.0 Chrome/140.0.0.0 Mobile Safari/537.36', top: 24, bottom: 16 },
  ios: { agent: 'Mozilla/5.0 (iPhone; CPU iPhone OS 18_2 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Mobile/15E148', top: 59, bottom: 34 },
};

export class Phone implements Handset {
  /** What the app has handed to other apps, the latest last. */
  readonly handed: Handed[] = [];
  /** Errors that the app has not caught or has written to its console. */
  readonly errors: string[] = [];
  /** The calls that the phone has rejected, except for the question whether there is a file: "Filesystem.mkdir: Missing parent directory". */
  readonly rejected: string[] = [];
  cancels = false;
  isOnline = true;
  readsTags = false;
  /** The file that the user chooses when a page asks him for one. Without it he takes a picture. */
  file: string | undefined;
  page!: Page;

  private readonly listeners = new Map<string, Call>();
  private readonly kept = new Map<string, object[]>();
  private plugins: Readonly<Record<string, Plugin>> = {};
  /** Runs the database. */
  private readonly process = new PluginProcess();

  private constructor(readonly system: System, readonly folder: string, private readonly app: string, private readonly browser: BrowserContext) {}

  /** Switches a phone on, and opens the app. */
  static async switchOn(system: System, { app, folder, isVisible = false, size = { width: 390, height: 844 } }: Settings): Promise<Phone> {
    const browser = await chromium.launchPersistentContext(join(folder, 'browser'), { // an ordinary one stores slowly
      executablePath: chromiumPath(), headless: !isVisible, viewport: size, screen: size, userAgent: looks[system].agent, hasTouch: true, isMobile: true,
      ...!isVisible && { reducedMotion: 'reduce' },
      args: ['--allow-running-insecure-content'], // as capacitor.config.ts says
    });
    const phone = new Phone(system, folder, app, browser);
    phone.plugins = {
      Filesystem: await filesystem(system, folder), ...otherApps(phone), ...services(phone, phone.process),
      CapacitorCookies: { setCookie: ({ url, key, value }) => browser.addCookies([{ url, name: key, value }]), clearAllCookies: () => browser.clearCookies() },
      CapacitorHttp: { request: (options) => (phone.isOnline ? request(system, options) : Promise.reject(new Rejection('Unable to resolve host', 'UnknownHostException'))) },
    };
    await browser.grantPermissions(['local-network-access', 'geolocation'], { origin: HOME });
    await browser.exposeBinding('toPhone', (_, message: string) => phone.answer(JSON.parse(message) as Call));
    await browser.exposeBinding('leave', (_, url: string) => phone.hand({ by: 'link', url }));
    await browser.addInitScript(pageScript(system));
    await browser.route((url) => url.origin !== HOME, (route) => (phone.isOnline ? route.fallback() : route.abort()));
    await browser.route(`${HOME}/**`, (route) => phone.serve(route));
    await phone.open();
    return phone;
  }

  /** Opens the app. If it is running, it is killed before. */
  async open(): Promise<void> {
    const [before, { top, bottom }] = [this.page, looks[this.system]];
    this.listeners.clear();
    this.readsTags = false;
    this.page = await this.browser.newPage();
    await before?.close();
    await this.process.kill();
    this.page.on('pageerror', (error) => this.errors.push(String(error.stack)));
    this.page.on('console', (message) => { if (message.type() === 'error') this.errors.push(`${message.text()} ${message.location().url}`); });
    this.page.on('filechooser', (chooser) => void this.choose(chooser));
    const session = await this.browser.newCDPSession(this.page);
    await session.send('Emulation.setSafeAreaInsetsOverride', { insets: { top, topMax: top, bottom, bottomMax: bottom } });
    await this.page.goto(HOME);
  }

  async switchOff(): Promise<void> {
    await this.browser.close();
    await this.process.kill();
  }

  /** Presses the back button. An iPhone has none. */
  async back(): Promise<void> {
    if (this.system === 'ios' || !this.hears('App', 'backButton')) return;
    await this.emit('App', 'backButton', { canGoBack: false });
    await this.page.evaluate(() => (globalThis as any).Capacitor.triggerEvent('backbutton', 'document'));
  }

  /** Opens another app, and comes back after a while. */
  async leaveFor(milliseconds: number): Promise<void> {
    await this.emit('App', 'appStateChange', { isActive: false });
    await this.emit('App', 'pause');
    await setTimeout(milliseconds);
    await this.emit('App', 'resume');
    await this.emit('App', 'appStateChange', { isActive: true });
  }

  /** Closes the web page that the app has opened over itself. */
  closePage(): Promise<void> {
    return this.emit('Browser', 'browserFinished');
  }

  /** Finds a network, or loses it. */
  async connect(isOnline: boolean): Promise<void> {
    this.isOnline = isOnline;
    await this.emit('Network', 'networkStatusChange', networkStatus(this));
  }

  /** A notification arrives while the app is open. */
  async notify(title: string, body: string, data: Options): Promise<void> {
    await this.emit('PushNotifications', 'pushNotificationReceived', { id: '1', title, body, data }, this.system === 'android');
  }

  /** The user taps a notification. Android keeps only its data, and these as texts. */
  async tapNotification(title: string, body: string, data: Options): Promise<void> {
    const texts = Object.fromEntries(Object.entries(data).map(([name, value]) => [name, String(value)]));
    const notification = this.system === 'android' ? { id: '1', data: { ...texts, from: '1', collapse_key: 'app.tolvaro' } } : { id: '1', title, subtitle: '', badge: 1, body, data };
    await this.emit('PushNotifications', 'pushNotificationActionPerformed', { actionId: 'tap', notification }, true);
  }

  /** Holds an NFC tag to the phone, given its id: "04A2". The same is written on it as a text, after a byte with the length of its language, and the language. */
  async holdTag(id: string): Promise<void> {
    for (let i = 0; !this.readsTags; i++) {
      if (i === 100) throw new Error('The app reads no tags');
      await setTimeout(100);
    }
    this.readsTags = this.system === 'android'; // an iPhone reads one tag at a time
    const [isAndroid, text] = [this.system === 'android', { tnf: 1, type: [84], id: [], payload: [2, ...Buffer.from(`it${id}`)] }];
    const tag = { id: [...Buffer.from(id, 'hex')], techTypes: [isAndroid ? 'android.nfc.tech.NfcA' : 'NFCMiFareTag'], ndefMessage: [text] };
    await this.emit('CapacitorNfc', 'nfcEvent', { type: 'ndef', tag }, true);
  }

  picture(): Promise<Buffer> {
    return this.page.screenshot({ type: 'jpeg' });
  }

  private async choose(chooser: FileChooser): Promise<void> {
    if (this.cancels) await chooser.element().dispatchEvent('cancel');
    else await chooser.setFiles(this.file ?? { name: 'Perché città.jpg', mimeType: 'image/jpeg', buffer: await this.picture() });
  }

  hand(what: Handed): void {
    this.handed.push(what);
  }

  async emit(plugin: string, event: string, data?: object, isKept = false): Promise<void> {
    const calls = [...this.listeners.values()].filter(({ pluginId, options }) => pluginId === plugin && options.eventName === event);
    const key = `${plugin}.${event}`;
    if (calls.length === 0 && isKept) this.kept.set(key, [...this.kept.get(key) ?? [], data!]);
    for (const call of calls) await this.page.evaluate((message) => (globalThis as any).fromPhone(message), message(call, { success: true, data, save: true }));
  }

  private hears(plugin: string, event: string): boolean {
    return [...this.listeners.values()].some(({ pluginId, options }) => pluginId === plugin && options.eventName === event);
  }

  private async answer(call: Call): Promise<string | undefined> {
    const { pluginId, methodName, options, callbackId } = call;
    switch (methodName) {
      case 'addListener': return this.listen(call);
      case 'removeListener': this.listeners.delete(options.callbackId); return undefined;
      case 'removeAllListeners': for (const [id, { pluginId: plugin }] of this.listeners) if (plugin === pluginId) this.listeners.delete(id); return message(call, { success: true });
    }
    try {
      const method = this.plugins[pluginId]?.[methodName];
      if (!method) throw new Rejection('the stand-in phone has no answer');
      const data = await method(options);
      return callbackId === '-1' ? undefined : message(call, { success: true, data: data ?? undefined });
    } catch (error) {
      const { message: text, code } = error as Rejection;
      if (methodName !== 'stat') this.rejected.push(`${pluginId}.${methodName}: ${text}`);
      return message(call, { success: false, error: { message: text, code } });
    }
  }

  private async listen(call: Call): Promise<undefined> {
    this.listeners.set(call.callbackId, call);
    const key = `${call.pluginId}.${call.options.eventName}`;
    const missed = this.kept.get(key) ?? [];
    this.kept.delete(key);
    for (const data of missed) await this.emit(call.pluginId, call.options.eventName, data);
  }

  /** Answers the requests of the page: for the app itself, for files of the phone, and for other servers, as which the bridge disguises them. */
  private async serve(route: Route): Promise<void> {
    const [asked, url] = [route.request(), new URL(route.request().url())];
    const [, kind, rest] = /^\/_capacitor_(http_interceptor|file)_(.*)/.exec(decodeURIComponent(url.pathname)) ?? [];
    if (kind && asked.isNavigationRequest()) return route.fulfill({ status: 403 });
    const sandbox = { 'content-security-policy': "sandbox; frame-ancestors 'none'" };
    if (kind === 'file') return route.fulfill({ path: rest!, headers: sandbox }).catch(() => route.fulfill({ status: 404 }));
    const [method, headers] = [asked.method(), asked.headers()];
    // The app is a part of the phone. What Android can't hand on from other servers is no limit here.
    if (!kind) return route.fulfill(await passOn('ios', new URL(url.pathname, this.app).href, { method, headers }) ?? { status: 404 });
    const answer = this.isOnline ? await passOn(this.system, url.searchParams.get('u')!, { method, headers }) : undefined;
    return answer ? route.fulfill({ ...answer, headers: { ...answer.headers, ...sandbox } }) : route.abort();
  }
}

const message = ({ callbackId, pluginId, methodName }: Call, result: object): string => JSON.stringify({ save: false, callbackId, pluginId, methodName, ...result });
