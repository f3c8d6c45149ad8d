import { spawn, type ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { createServer, type AddressInfo } from 'node:net';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';

/** A window of WebKit, the engine of iPhones and iPads, on a screen that nobody sees. It is driven by calls of the standard "WebDriver". */
export class WebKitWindow {
  private constructor(private readonly driver: ChildProcess, private address: string) {}

  static async open(url: string): Promise<WebKitWindow> {
    const port = await freePort();
    const env = { ...process.env, WEBKIT_SKIA_ENABLE_CPU_RENDERING: '1' }; // without a graphics card its threads for one crash now and then
    const driver = spawn('setpriv', ['--pdeathsig', 'TERM', 'WebKitWebDriver', `--port=${port}`], { stdio: 'ignore', env }); // it ends with this process
    const window = new WebKitWindow(driver, `http://127.0.0.1:${port}/`);
    while (!await window.call('status').catch(() => false)) await setTimeout(50); // the driver is just starting
    const browser = { binary: '/usr/bin/python3', args: [join(import.meta.dirname, 'browser.py')] };
    const { sessionId } = await window.call<{ sessionId: string }>('session', { capabilities: { alwaysMatch: { 'webkitgtk:browserOptions': browser } } });
    window.address += `session/${sessionId}/`;
    await window.call('url', { url });
    return window;
  }

  async call<T = void>(command: string, body?: object): Promise<T> {
    // oxlint-disable-next-line no-restricted-globals -- this is the driver, not the company's server
    const response = await fetch(this.address + command, body && { method: 'POST', body: JSON.stringify(body) });
    const { value } = await response.json() as { value: T & { message: string } };
    if (!response.ok) throw new Error(value.message);
    return value;
  }

  /** The window closes together with its driver. */
  close(): void {
    this.driver.kill();
  }
}

async function freePort(): Promise<number> {
  const server = createServer().listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  await new Promise((closed) => { server.close(closed); });
  return port;
}
