import type { Locator, Page } from 'playwright-core';
import { expect } from 'vitest';
import type { ReceivedRequest } from '../tenant/control/TenantControl';
import type { Tenant } from '../tenant/startTenant';
import { randomFrom } from '../tenant/testing/randomFrom';
import type { Send } from '../tenant/testing/tenantClient';
import { placeOfRow } from './clickRow';
import { pressKey } from './pressKey';

/** What the page does by itself, and what shows in the texts anyway. */
const QUIET =
  /^GET |\/(messages|messages\/\*|reactions|draft|mark_read|thread\/read|cable_token)$|\/(auth|pusher|presence)\//;

/** So long the hand lies still before a held click. Rows that have waited for that have moved by then, and were seen to. */
const RESTING_MS = 1000;

/** A person who presses keys twice, holds them and clicks twice. The seed gives the same hand again. */
export class RandomHand {
  /** What it has done since `beginRoad`. */
  story: string[] = [];
  road = 0;
  private readonly random: () => number;
  /** The latest request that `changes` has told of. */
  private lastSeen: ReceivedRequest | undefined;
  /** Requests that didn't come from the page. */
  private readonly ownRequests: string[] = [];

  constructor(
    seed: number,
    readonly page: Page,
    private readonly tenant: Tenant,
  ) {
    this.random = randomFrom(seed);
  }

  beginRoad(road: number): void {
    this.road = road;
    this.story = [];
  }

  pick<Value extends string>(values: readonly Value[]): Value {
    const value = values[Math.floor(this.random() * values.length)] as Value;
    this.story.push(value);
    return value;
  }

  press(key: string): Promise<void> {
    return pressKey(this.page, key, this.pick(['once', 'twice', 'held']));
  }

  /** `happen` may come between the halves of a double click. */
  async click(target: Locator, happen: () => unknown): Promise<void> {
    const way = this.pick(['click', 'double click', 'changed double click']);
    await target.click();
    await this.clickAgain(way, happen);
  }

  /** Clicks where a row of a list is seen to lie. `happen` may move it before, but not while the hand is on its way. */
  async clickRow(row: Locator, happen: () => unknown): Promise<void> {
    const ways = ['click', 'click after a move', 'moved click', 'held click', 'double click', 'changed double click'];
    const way = this.pick(ways);
    if (way === 'click after a move') happen();
    if (way === 'held click') {
      await row.hover();
      await this.page.waitForTimeout(RESTING_MS);
    }
    const place = await placeOfRow(row);
    if (way === 'moved click') {
      for (let away = 5; away > 0; away -= 1) {
        await this.page.mouse.move(place.x + away, place.y);
        if (away === 5) happen();
        await this.page.waitForTimeout(40);
      }
    }
    await this.page.mouse.move(place.x, place.y);
    await this.page.mouse.down();
    if (way === 'held click') {
      happen();
      await this.page.waitForTimeout(100);
    }
    await this.page.mouse.up();
    if (way.includes('double')) await this.clickAgain(way, happen);
  }

  private async clickAgain(way: string, happen: () => unknown): Promise<void> {
    const { mouse } = this.page;
    if (way === 'click') return;
    if (way === 'changed double click') happen();
    await mouse.down({ clickCount: 2 });
    await mouse.up({ clickCount: 2 });
  }

  /** What anybody sees at a glance: the window stands where it did, and what was just typed stands somewhere. */
  async look(typed = ''): Promise<void> {
    const seen = (word: string) => {
      const fields = [...document.querySelectorAll<HTMLInputElement>('input, textarea, [contenteditable="true"]')];
      return {
        slidBy: document.documentElement.scrollTop + document.body.scrollTop,
        isThere: fields.some(({ value, textContent }) => (value ?? textContent).includes(word)),
      };
    };
    await expect.poll(() => this.page.evaluate(seen, typed)).toEqual({ slidBy: 0, isThere: true });
  }

  /**
   * Types a few words while something happens between two of them, and gives them. Each names the place that it is meant
   * for: "amber-12a" belongs into "amber".
   */
  async type(place: string, happen: () => unknown): Promise<string> {
    const { keyboard } = this.page;
    const words = ['a', 'b', 'c'].slice(0, this.random() < 0.5 ? 2 : 3).map((end) => `${place}-${this.road}${end}`);
    const changed = this.random() < 0.5 ? 1 : words.length - 1;
    for (const [at, word] of words.entries()) {
      if (at === changed) await happen();
      await keyboard.type(at ? ` ${word}` : word);
      // Later ones may rightly go nowhere, with what they were meant for.
      if (at === 0) await this.look(word);
    }
    return words.join(' ');
  }

  /** Ends what it has typed with a full stop and sends it, or leaves it there: only what is finished has one. */
  async finish(): Promise<boolean> {
    if (this.pick(['leave', 'finish', 'finish']) === 'leave') return false;
    await this.page.keyboard.type('.');
    await this.press('Enter');
    return true;
  }

  /** Asks the server beside the page. */
  async ask(send: Send, line: string, body?: unknown) {
    this.ownRequests.push(line);
    const answer = await send(line, body);
    if (answer.status >= 300) throw new Error(`${line}: ${answer.status} ${JSON.stringify(answer.body)}`);
    return answer.body;
  }

  /** What else than texts the page has asked the server to change since the last time. */
  changes(): string[] {
    const all = this.tenant.control.received();
    const news = all.slice(this.lastSeen ? all.lastIndexOf(this.lastSeen) + 1 : 0);
    this.lastSeen = all.at(-1);
    const own = this.ownRequests.splice(0);
    return news.flatMap(({ method, path }) => {
      const at = own.indexOf(`${method} ${path}`);
      if (at >= 0) own.splice(at, 1);
      const line = `${method} ${path.replace(/\/\d+/g, '/*')}`;
      return at >= 0 || QUIET.test(line) ? [] : [line];
    });
  }
}
