// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../foundation/testing/pageForTest';
import { ProfileHoverCard } from './ProfileHoverCard';

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const click = (selector: string) => act(async () => find(selector)?.click());

// `isAsked` tells whether the click must bring up the question about discarding the text. The
// other two clicks must simply leave the card open.
it.each([
  ['outside the card', '.mantine-Modal-overlay', false],
  ['on the Close button', '.mantine-Modal-close', true],
  ['on "View profile"', '[class*="entry"]', false],
])('a click %s closes the profile card only if the user has not typed a message', async (_where, selector, isAsked) => {
  const onClose = vi.fn();
  const person = { id: 7, name: 'Ann' } as never;
  const rest = { isConnected: true, isDeactivated: false, onOpenProfile: () => {}, onClose };
  await pageForTest()(<ProfileHoverCard person={person} onSend={async () => true} {...rest} />);
  const write = (text: string) =>
    act(async () => {
      const field = find('textarea');
      // React remembers the last value set through the element itself. The prototype's setter
      // bypasses that, so React sees the `input` event as a real change and calls `onChange`.
      Object.getOwnPropertyDescriptor(HTMLTextAreaElement.prototype, 'value')?.set?.call(field, text);
      field?.dispatchEvent(new Event('input', { bubbles: true }));
    });
  await write('Shall we');
  await click(selector);
  expect([onClose.mock.calls.length, document.body.textContent?.includes('Discard changes?')]).toEqual([0, isAsked]);
  // With the field empty again, the same click must close the card. `toHaveBeenCalledOnce` counts
  // both clicks.
  await write('');
  await click(selector);
  expect(onClose).toHaveBeenCalledOnce();
});
