// @vitest-environment jsdom
import { act } from 'react';
import { afterEach, expect, it, vi } from 'vitest';
import { platform } from '../../foundation/platform/platform';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { BusyGuard } from './BusyGuard';

afterEach(() => vi.restoreAllMocks());

it.each([
  ['a half-written task', <textarea key="a" defaultValue="Call the printer" />, [true, false]],
  [
    'a half-changed message',
    <fieldset key="a">
      <div contentEditable suppressContentEditableWarning>
        New words
      </div>
    </fieldset>,
    [true, false],
  ],
  ['an empty form', <input key="a" defaultValue=" " />, []],
  ['a day that the page has chosen', <input key="a" type="date" defaultValue="2026-12-24" />, []],
  [
    'the message box, which keeps its text',
    <div key="a" contentEditable suppressContentEditableWarning>
      Hi
    </div>,
    [],
  ],
])('reports to the host whether the page is busy when the screen is locked over %s', async (_name, field, expected) => {
  let tellLock = (_isLocked: boolean) => {};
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
  await act(async () => tellLock(true));
  await act(async () => tellLock(false));
  expect(send.mock.calls).toEqual(expected.map((isBusy) => ['updates:busy', isBusy]));
});
