import type { Locator, Page } from 'playwright-core';
import { expect } from 'vitest';
import type { ReceivedRequest } from '../tenant/control/TenantControl';
import type { Tenant } from '../tenant/startTenant';
import { randomFrom } from '../tenant/testing/randomFrom';
import type { Send } from '../tenant/testing/tenantClient';
import { findRowCentre } from './clickRow';
import { pressKey } from './pressKey';

/**
 * Requests that `changes` omits. The page sends most of them by itself. Those for messages and drafts are checked
 * separately.
 */
const QUIET =
  /^GET |\/(messages|messages\/\*|reactions|draft|mark_read|thread\/read|cable_token)$|\/(auth|pusher|presence)\//;

/**
 * Milliseconds for which the mouse sometimes rests before a click, because the chat list delays its changes until the
 * mouse rests.
 */
const RESTING_MS = 1000;

/** Simulates a user who sometimes double-clicks, or presses and holds keys. The same seed gives the same actions. */
export class RandomUser {
  /** The user's actions in the current sequence, for the error message. */
  story: string[] = [];
  runNumber = 0;
  private readonly random: () => number;
  /** The last request that `changes` has checked. */
  private lastSeen: ReceivedRequest | undefined;
  /** Requests that the test has sent itself. `changes` leaves them out. */
  private readonly ownRequests: string[] = [];

  constructor(
    seed: number,
    readonly page: Page,
    private readonly tenant: Tenant,
  ) {
    this.random = randomFrom(seed);
  }

  beginRun(runNumber: number): void {
    this.runNumber = runNumber;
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

  /** Clicks once or twice. Sometimes calls `happen` between the two clicks, to change the page. */
  async click(target: Locator, happen: () => unknown): Promise<void> {
    const way = this.pick(['click', 'double click', 'changed double click']);
    await target.click();
    await this.clickAgain(way, happen);
  }

  /**
   * Clicks a row in a random way. Sometimes calls `happen` just before the click, so that another row may move under
   * the mouse.
   */
  async clickRow(row: Locator, happen: () => unknown): Promise<void> {
    const ways = ['click', 'click after a move', 'moved click', 'held click', 'double click', 'changed double click'];
    const way = this.pick(ways);
    if (way === 'click after a move') happen();
    if (way === 'held click') {
      await row.hover();
      await this.page.waitForTimeout(RESTING_MS);
    }
    const place = await findRowCentre(row);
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

  /** Checks that the page has not scrolled and that the typed text is visible in a text field. */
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
   * Types a few words and returns them. The beginning of each word names its target: "amber-12a" is meant for the
   * channel "amber". `happen` runs between two words.
   */
  async type(place: string, happen: () => unknown): Promise<string> {
    const { keyboard } = this.page;
    const words = ['a', 'b', 'c']
      .slice(0, this.random() < 0.5 ? 2 : 3)
      .map((end) => `${place}-${this.runNumber}${end}`);
    const changed = this.random() < 0.5 ? 1 : words.length - 1;
    for (const [at, word] of words.entries()) {
      if (at === changed) await happen();
      await keyboard.type(at ? ` ${word}` : word);
      // Checks only the first word, because `happen` may close the message box before the next words are typed.
      if (at === 0) await this.look(word);
    }
    return words.join(' ');
  }

  /** Randomly adds a full stop and sends the text, or leaves the text as a draft. Returns true if it was sent. */
  async finish(): Promise<boolean> {
    if (this.pick(['leave', 'finish', 'finish']) === 'leave') return false;
    await this.page.keyboard.type('.');
    await this.press('Enter');
    return true;
  }

  /** Sends a request for the test itself, not for the simulated user. `changes` omits such requests. */
  async ask(send: Send, line: string, body?: unknown) {
    this.ownRequests.push(line);
    const response = await send(line, body);
    if (response.status >= 300) throw new Error(`${line}: ${response.status} ${JSON.stringify(response.body)}`);
    return response.body;
  }

  /** Returns the requests that the page has sent since the last call of `changes`, except those in `QUIET`. */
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
