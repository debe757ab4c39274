// @vitest-environment jsdom
import { act } from 'react';
import { afterEach, expect, it, vi } from 'vitest';
import { platform } from '../../foundation/platform/platform';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { BusyGuard } from './BusyGuard';

afterEach(() => vi.restoreAllMocks());

// Each row has a title, the field on the page and the busy values expected in order. `[true,
// false]` means one report at the lock and one at the unlock. An empty list means that nothing is
// sent.
it.each([
  ['waits if a task is being written', <textarea key="a" defaultValue="Call the printer" />, [true, false]],
  [
    'waits if a message is being edited',
    <fieldset key="a">
      <div contentEditable suppressContentEditableWarning>
        New words
      </div>
    </fieldset>,
    [true, false],
  ],
  ['does not wait for an empty form', <input key="a" defaultValue=" " />, []],
  ['does not wait for a date that the page has filled in', <input key="a" type="date" defaultValue="2026-12-24" />, []],
  [
    'does not wait for the message box, because it saves its text',
    <div key="a" contentEditable suppressContentEditableWarning>
      Hi
    </div>,
    [],
  ],
])('while the screen is locked, an update of the app %s', async (_name, field, expected) => {
  let tellLock = (_isLocked: boolean) => {};
  // Captures the handler for the screen lock, so that the test can play the host. Other channels
  // are ignored.
  vi.spyOn(platform.ipc, 'on').mockImplementation((channel, handler) => {
    if (channel === 'screenlock') tellLock = handler;
    return () => {};
  });
  const send = vi.spyOn(platform.ipc, 'send').mockReturnValue(undefined);
  await pageForTest()(
    <>
      <BusyGuard />
      {field}
    </>,
  );
  // Locking and unlocking need an `act` each. In a single one, React could batch both changes, and
  // the locked state would never be rendered.
  await act(async () => tellLock(true));
  await act(async () => tellLock(false));
  expect(send.mock.calls).toEqual(expected.map((isBusy) => ['updates:busy', isBusy]));
});
