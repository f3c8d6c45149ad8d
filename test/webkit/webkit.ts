import { resolve } from 'node:path';
import { playwright } from '@vitest/browser-playwright';
import type { BrowserCommand, BrowserConfigOptions } from 'vitest/node';
import { install } from '../install.ts';
import { WebKitWindow } from './window.ts';

declare module 'vitest/browser' {
  interface BrowserCommands {
    /** Moves the mouse and presses its button. The actions are those of the standard "WebDriver". */
    point(actions: readonly object[]): Promise<void>;
  }
}

/** The keys that have names in tests. */
const KEYS: Readonly<Record<string, string>> = { '{Enter}': '\uE007', '{Tab}': '\uE004', '{Backspace}': '\uE003', '{Delete}': '\uE017', '{Escape}': '\uE00C' };

/** Lets browser tests run in WebKit, the engine of iPhones and iPads. */
export function webkit(): BrowserConfigOptions {
  install('webkit2gtk-driver', 'gir1.2-webkit2-4.1', 'python3-gi', 'xvfb');
  const windows = new Map<string, WebKitWindow>();
  const act = (sessionId: string, source: object): Promise<void> => windows.get(sessionId)!.call('actions', { actions: [source] });
  const point: BrowserCommand<[object[]]> = ({ sessionId }, actions) => act(sessionId, { type: 'pointer', id: 'mouse', actions });
  const type: BrowserCommand<[string]> = async ({ sessionId }, text) => {
    const keys = (text.match(/\{\w+\}|./gu) ?? []).map((key) => KEYS[key] ?? key);
    await act(sessionId, { type: 'key', id: 'keyboard', actions: keys.flatMap((value) => [{ type: 'keyDown', value }, { type: 'keyUp', value }]) });
    return { unreleased: [] };
  };
  return {
    instances: [{ browser: 'WebKit' as 'webkit' }],
    commands: { point, __vitest_keyboard: type },
    provider: {
      ...playwright(),
      name: 'webkit',
      supportedBrowser: ['WebKit'],
      providerFactory: () => ({
        name: 'webkit',
        supportsParallelism: true,
        initScripts: [resolve('node_modules/@vitest/browser-playwright/dist/locators.js'), resolve('test/webkit/page.ts')],
        getCommandsContext: () => ({}),
        openPage: async (sessionId, url) => { windows.set(sessionId, await WebKitWindow.open(url)); },
        close: () => windows.forEach((window) => window.close()),
      }),
    },
  };
}
