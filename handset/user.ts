import { setTimeout } from 'node:timers/promises';
import type { Locator, Page } from 'playwright';
import type { Phone } from './phone.ts';

type Name = string | RegExp;

/** How long he waits for something, in milliseconds. On a busy machine a synchronisation takes minutes. */
const PATIENCE = 200_000;

/** Somebody who uses the app on the phone. He goes by what he reads, and finds only what nothing covers. Of several things with the same name he takes the first. */
export class User {
  constructor(private readonly phone: Phone) {}

  /** Names a part of what he does, so that a failure says when it happened, and what was on the screen. */
  async during(part: string, work: () => Promise<void>): Promise<void> {
    try {
      await work();
    } catch (error) {
      const screen = await this.phone.page.locator('body').innerText().catch(() => '');
      throw new Error(`During ${part} on ${this.phone.system}: ${(error as Error).message}\nOn the screen: ${screen.replaceAll(/\s+/g, ' ').slice(-1500)}`, { cause: error });
    }
  }

  async tap(name: Name): Promise<void> {
    const all = this.named(['button', 'option', 'menuitem', 'radio', 'checkbox', 'switch'], name);
    await (await this.find(all.and(this.phone.page.locator(':enabled')), name)).click();
  }

  async type(field: string, text: string): Promise<void> {
    const fields = this.named(['textbox', 'searchbox'], field).or(this.phone.page.getByLabel(field, { exact: true }));
    await (await this.find(fields, field)).fill(text);
  }

  async see(text: Name): Promise<void> {
    await this.find(this.phone.page.getByText(text), text);
  }

  /** Draws a line with a finger. */
  async draw(...points: readonly (readonly [x: number, y: number])[]): Promise<void> {
    const { mouse } = this.phone.page;
    await mouse.move(...points[0]!);
    await mouse.down();
    for (const point of points) await mouse.move(...point, { steps: 5 });
    await mouse.up();
  }

  private named(roles: readonly Parameters<Page['getByRole']>[0][], name: Name): Locator {
    return roles.map((role) => this.phone.page.getByRole(role, { name, exact: typeof name === 'string' })).reduce((all, one) => all.or(one));
  }

  private async find(all: Locator, name: Name): Promise<Locator> {
    for (const end = Date.now() + PATIENCE; Date.now() < end; await setTimeout(50)) {
      const uncovered = await all.evaluateAll((elements) => elements.findIndex((element) => {
        const middle = (): [number, number] => {
          const { x, y, width, height } = element.getBoundingClientRect();
          return [x + width / 2, y + height / 2];
        };
        if (middle()[0] > innerWidth || middle()[1] > innerHeight) element.scrollIntoView({ block: 'center', inline: 'center' });
        const top = (element.getRootNode() as Partial<Document>).elementFromPoint?.(...middle()); // one that is just being removed has no such root
        return top && (element.contains(top) || (top.matches('button') && top.parentElement?.contains(element))); // a button can lie over the whole row
      }));
      if (uncovered >= 0) return all.nth(uncovered);
    }
    throw new Error(`There is no "${name}"`);
  }
}
