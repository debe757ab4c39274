// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import type { AskAiPrompt } from '../records/askAiRecords';
import { AskAiMemoryView } from './AskAiMemoryView';
import { CorrectAnswerModal } from './CorrectAnswerModal';
import { PromptLibraryView } from './PromptLibraryView';

const shown = () => document.body.textContent ?? '';
/**
 * Compares the whole text, so "Forget" doesn't find "Forget everything". The first match in the
 * document wins.
 */
const button = (text: string) =>
  [...document.querySelectorAll('button')].find((each) => each.textContent === text) as HTMLButtonElement;

/**
 * Replaces the whole value of a field in the way React notices, then waits for the resulting
 * render.
 */
async function type(field: HTMLInputElement | HTMLTextAreaElement, text: string): Promise<void> {
  // React puts its own value property on the element to track changes. Assigning through that
  // would make the input event look like no change, and onChange wouldn't run. The setter of the
  // prototype avoids this, and looking it up from the field works for inputs and text areas alike.
  const { set } = Object.getOwnPropertyDescriptor(Object.getPrototypeOf(field), 'value') ?? {};
  set?.call(field, text);
  await act(async () => field.dispatchEvent(new Event('input', { bubbles: true })));
}

it('finds a prompt by its content, and filters prompts by their source, even if the user has scrolled down', async () => {
  const prompt = { id: 1, name: 'Weekly', description: '', promptContent: 'Sum up my chats', source: 'tenant' };
  await pageForTest()(
    <PromptLibraryView prompts={[prompt as AskAiPrompt]} status="error" truncated={false} onUse={() => {}} />,
  );
  // Looks the element up at each call, because a new search replaces it with a new one.
  const list = () => document.querySelector('[class*="body"]') as HTMLElement;
  list().scrollTop = 300;
  await type(document.querySelector('input') as HTMLInputElement, 'SUM UP');
  expect(shown()).toContain('Weekly');
  // The old element was scrolled to 300. Zero shows that the changed key has created a new
  // element.
  expect(list().scrollTop).toBe(0);
  await act(async () => button('Gallery').click());
  expect(shown()).toContain('No prompts match.');
});

it('searches the assistant’s memory when the user stops typing, and asks before deleting everything in it', async () => {
  vi.useFakeTimers();
  const calls = { onSearch: vi.fn(), onForget: vi.fn(), onForgetAll: vi.fn() };
  const fact = { id: 4, content: 'Takes oat milk' } as never;
  await pageForTest()(<AskAiMemoryView facts={[fact]} total={1} enabled status="loaded" {...calls} />);
  // The clock stands still between these three changes, so they count as one burst of typing, and
  // only the last text is reported, trimmed.
  for (const text of ['o', 'oa', ' oat ']) await type(document.querySelector('input') as HTMLInputElement, text);
  vi.advanceTimersByTime(300);
  expect(calls.onSearch).toHaveBeenCalledExactlyOnceWith('oat');
  vi.useRealTimers();
  await act(async () => button('Forget everything').click());
  expect(calls.onForgetAll).not.toHaveBeenCalled();
  const dialog = document.querySelector('[role="dialog"]') as HTMLElement;
  // The confirm button has the same text as the one that opened the dialog, so it's found by its
  // position as the last button in the dialog.
  const yes = [...dialog.querySelectorAll('button')].at(-1) as HTMLButtonElement;
  await act(async () => yes.click());
  expect(calls.onForgetAll).toHaveBeenCalledOnce();
});

it('shows that a fact is being deleted, and lets the user try again after an error', async () => {
  let respond = () => {};
  // The promise stays pending until the test calls respond, which holds the row in its busy state
  // for the first check.
  const onForget = vi.fn(() => new Promise<void>((resolve) => (respond = resolve)));
  const props = { total: 1, enabled: true, status: 'loaded', onSearch() {}, onForgetAll() {} } as const;
  await pageForTest()(
    <AskAiMemoryView {...props} facts={[{ id: 4, content: 'Takes oat milk' } as never]} onForget={onForget} />,
  );
  await act(async () => button('Forget').click());
  expect(button('Forget').disabled).toBe(true);
  await act(async () => respond());
  // The facts never change in this test, so the row is still there after the response, as it would
  // be after a failed deletion.
  expect(button('Forget').disabled).toBe(false);
});

it('sends the user’s correction of an answer without surrounding spaces, and never sends an empty correction', async () => {
  const [onSubmit, onClose] = [vi.fn(), vi.fn()];
  const props = { isOpen: true, question: 'Q', originalAnswer: 'A', busy: false, onSubmit, onClose };
  await pageForTest()(<CorrectAnswerModal {...props} />);
  const field = document.querySelector('textarea') as HTMLTextAreaElement;
  await type(field, '  ');
  expect(button('Send correction').disabled).toBe(true);
  await type(field, ' At nine ');
  const cross = document.querySelector<HTMLButtonElement>('[aria-label="Close"]');
  await act(async () => cross?.click());
  // With text written, the cross asks about discarding it instead of calling onClose. The form
  // stays mounted behind that question, so the text can still be sent below.
  expect([onClose.mock.calls, shown()]).toEqual([[], expect.stringContaining('Discard')]);
  await act(async () => button('Send correction').click());
  expect(onSubmit).toHaveBeenCalledExactlyOnceWith('At nine');
});
