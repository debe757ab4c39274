// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import type { SubmitResult } from '../actions/todayActions';
import { RecognizeDialog } from './RecognizeDialog';

const field = () => document.querySelector('textarea') as HTMLTextAreaElement;
const write = (text: string) =>
  act(async () => {
    // The prototype's setter bypasses React's own tracking of the value. Otherwise, React would
    // ignore the input event as no change.
    Object.getOwnPropertyDescriptor(HTMLTextAreaElement.prototype, 'value')?.set?.call(field(), text);
    field().dispatchEvent(new Event('input', { bubbles: true }));
  });
const button = () => document.querySelector('[type="submit"]') as HTMLButtonElement;
const send = () => act(async () => button().click());

it('after a lost response, sends the same thanks again with the same idempotency key, but uses a new key after an error', async () => {
  // Each send takes the next result from the front of this list.
  const results: SubmitResult[] = [
    { ok: false, error: '', isUnsure: true },
    { ok: false, error: 'Too kind.' },
    { ok: true },
  ];
  const onSend = vi.fn(async (_text: string, _key: string) => results.shift() as SubmitResult);
  await pageForTest()(<RecognizeDialog userId={4} name="Ann" onClose={() => {}} onSend={onSend} />);

  // Without the outer spaces this has 9 characters, one fewer than the dialog requires.
  await write('  9 letters ');
  expect(button().disabled).toBe(true);
  await write(' Thank you, Ann ');
  await send();
  // While the outcome is unknown, the text is locked, so that a repeat can't carry other words
  // under the same key.
  expect([field().readOnly, document.querySelector('[role="alert"]')?.textContent]).toEqual([
    true,
    "That didn't go through. Please try again.",
  ]);
  await send();
  // A definite refusal unlocks the text and shows the server's own message.
  expect([field().readOnly, document.querySelector('[role="alert"]')?.textContent]).toEqual([false, 'Too kind.']);
  await write('Thank you very much');
  await send();
  const [first, second, third] = onSend.mock.calls;
  // Compares the text and the key of both calls.
  expect(second).toEqual(first);
  expect([first?.[0], third?.[0], third?.[1] === first?.[1]]).toEqual(['Thank you, Ann', 'Thank you very much', false]);
});

it('Escape asks before it discards the text', async () => {
  const onClose = vi.fn();
  await pageForTest()(<RecognizeDialog userId={4} name="Ann" onClose={onClose} onSend={async () => ({ ok: true })} />);
  await write('Thank you, Ann');
  await act(async () => void window.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' })));
  // The text isn't blank, so the dialog asks first and `onClose` has not been called yet.
  expect([document.body.textContent?.includes('Discard changes?'), onClose.mock.calls.length]).toEqual([true, 0]);
});

it('after a restart, restores a thank-you text that the server has not confirmed', async () => {
  const keys: string[] = [];
  // Replaced at each send, so it answers the latest request. Until the test calls it, that request
  // stays pending.
  let respond = (_result: SubmitResult) => {};
  const onSend = (_text: string, key: string) => {
    keys.push(key);
    return new Promise<SubmitResult>((resolve) => {
      respond = resolve;
    });
  };
  const onClose = vi.fn();
  const show = pageForTest();
  const open = async (userId: number) => {
    // Unmounts the dialog first, because a saved text is read when the dialog mounts.
    await show(null);
    await show(<RecognizeDialog userId={userId} name="Ann" onClose={onClose} onSend={onSend} />);
    return field().value;
  };
  await open(4);
  await write('Thank you, Ann');
  // Texts are saved per colleague: user 5 starts without one, and the text for user 4 remains.
  expect(await open(5)).toBe('');
  expect(await open(4)).toBe('Thank you, Ann');
  await send();
  // The dialog was closed before a response came, so the restored text is locked like one with an
  // unknown outcome.
  expect([await open(4), field().readOnly]).toEqual(['Thank you, Ann', true]);
  await send();
  // The key was saved with the text, so it survives the remount.
  expect(keys[1]).toBe(keys[0]);

  // The user has closed the dialog and is writing a new text when the response to the first text arrives. The new text
  // must not be deleted.
  await act(async () => (document.querySelector('[type="button"][data-variant="default"]') as HTMLElement).click());
  // Cancel discards the saved text and calls `onClose` for the first time.
  expect([await open(4), onClose.mock.calls.length]).toEqual(['', 1]);
  await write('And for the cake');
  // `respond` still belongs to the repeated send of the old text, because nothing has been sent
  // since.
  await act(async () => respond({ ok: true }));
  expect([await open(4), onClose.mock.calls.length]).toEqual(['And for the cake', 1]);
  await send();
  await act(async () => respond({ ok: true }));
  // The confirmed send removes the saved text and closes the dialog, which is the second call of
  // `onClose`.
  expect([await open(4), onClose.mock.calls.length]).toEqual(['', 2]);
});
