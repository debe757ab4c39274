/*
 * Follows a notification from a page to the app and back, with the native `Notification` replaced
 * by an emitter that records itself in `shown`. The page collects its own events in `heard`, and
 * the test emits the click that a user would make. A slow icon server keeps a second notice
 * waiting long enough to be closed before it appears.
 */
import { EventEmitter } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, it, vi } from 'vitest';
import { inPage, openPage, setUpTestWindows } from './fixtures/testWindows';

/**
 * Vitest moves the mock above the imports, so the array that it fills has to be hoisted as well.
 */
const shown = vi.hoisted(() => [] as Array<EventEmitter & { options: object; close: () => void }>);
vi.mock('../menus/Notification', () => ({
  Notification: class extends EventEmitter {
    constructor(readonly options: object) {
      super();
    }
    show() {
      shown.push(this);
      this.emit('show');
    }
    close() {
      this.emit('close');
    }
  },
}));

setUpTestWindows();

it('when a page creates a notification, the app shows it and reports clicks to the page', async () => {
  const window = await openPage();
  let asked = 0;
  const slow = createServer((_request, response) => {
    asked += 1;
    setTimeout(() => response.end(), 500);
  }).listen(0, '127.0.0.1');
  await vi.waitFor(() => expect(slow.listening).toBe(true));
  const iconAddress = `http://127.0.0.1:${(slow.address() as AddressInfo).port}/`;
  await inPage(
    window,
    `heard = [];
    isLateClosed = false;
    notice = new Notification('Ann', { body: 'Hi', silent: true });
    for (const type of ['show', 'click', 'close']) notice['on' + type] = () => heard.push(type);
    late = new Notification('Too late', { icon: '${iconAddress}' });
    late.onclose = () => { isLateClosed = true };
    late.close();`,
  );
  await expect
    .poll(() => shown.map(({ options }) => options))
    .toEqual([{ title: 'Ann', body: 'Hi', silent: true, timeoutType: 'default' }]);
  shown[0]?.emit('click');
  await expect.poll(() => inPage(window, 'heard')).toEqual(['show', 'click']);
  await inPage(window, 'notice.close()');
  await expect.poll(() => inPage(window, 'heard')).toEqual(['show', 'click', 'close']);
  await expect.poll(() => inPage(window, 'isLateClosed')).toBe(true);
  // The page has heard `close` for the late notice, but that notice never reached the app.
  expect(shown).toHaveLength(1);
  await inPage(window, `for (const title of ['One', 'Two']) new Notification(title, { icon: '${iconAddress}' }); 0`);
  await expect.poll(() => shown.length).toBe(3);
  // Three notices named this icon address, yet the server was asked only once.
  expect(asked).toBe(1);
  slow.close();
});
