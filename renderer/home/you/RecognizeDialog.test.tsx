// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import type { DialogAnswer } from '../actions/todayActions';
import { RecognizeDialog } from './RecognizeDialog';

it('sends the very same again while nobody knows whether it arrived, and something new after a refusal', async () => {
  const answers: DialogAnswer[] = [
    { ok: false, error: '', isUnsure: true },
    { ok: false, error: 'Too kind.' },
    { ok: true },
  ];
  const onSend = vi.fn(async (_text: string, _key: string) => answers.shift() as DialogAnswer);
  await pageForTest()(<RecognizeDialog name="Ann" onClose={() => {}} onSend={onSend} />);
  const field = () => document.querySelector('textarea') as HTMLTextAreaElement;
  const write = (text: string) =>
    act(async () => {
      Object.getOwnPropertyDescriptor(HTMLTextAreaElement.prototype, 'value')?.set?.call(field(), text);
      field().dispatchEvent(new Event('input', { bubbles: true }));
    });
  const button = () => document.querySelector('[type="submit"]') as HTMLButtonElement;
  const send = () => act(async () => button().click());

  await write('  9 letters ');
  expect(button().disabled).toBe(true);
  await write(' Thank you, Ann ');
  await send();
  expect([field().readOnly, document.querySelector('[role="alert"]')?.textContent]).toEqual([
    true,
    "That didn't go through. Please try again.",
  ]);
  await send();
  expect([field().readOnly, document.querySelector('[role="alert"]')?.textContent]).toEqual([false, 'Too kind.']);
  await write('Thank you very much');
  await send();
  const [first, second, third] = onSend.mock.calls;
  expect(second).toEqual(first);
  expect([first?.[0], third?.[0], third?.[1] === first?.[1]]).toEqual(['Thank you, Ann', 'Thank you very much', false]);
});
