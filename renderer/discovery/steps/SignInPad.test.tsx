// @vitest-environment jsdom
import { act, type ComponentProps } from 'react';
import { expect, it, vi } from 'vitest';
import { endWriting, redirectKey } from '../../foundation/inputGuard/writing';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { SignInPad } from './SignInPad';

// Both cases draw the pad without an error, focus the password field, and draw it again with one.
// Redrawing the same component matters, because the selection happens in an effect that reacts to
// a changed `errorText`.
it.each([
  ['selects it, so that the user can type another one', false],
  ['does not select the one that the user is typing now', true],
])('after a wrong password, %s', async (_name, isTyping) => {
  // jsdom does not implement this method, and the effects of the pad call it.
  Element.prototype.scrollIntoView = () => {};
  const props = { tenant: { name: 'Acme' }, providers: [], initialIdentifier: 'ann@acme.example', errorText: null };
  // The cast allows leaving out props that this test does not need. With no providers, the form is
  // open from the start, so the password field exists.
  const pad = { ...props, onCredentials: () => {} } as unknown as ComponentProps<typeof SignInPad>;
  const draw = pageForTest();
  await draw(<SignInPad {...pad} />);
  const field = document.querySelector('[type="password"]') as HTMLInputElement;
  const select = vi.spyOn(field, 'select');
  await act(async () => field.focus());
  if (isTyping) redirectKey(new KeyboardEvent('keydown', { key: 's' }));
  await draw(<SignInPad {...pad} errorText="Wrong password" />);
  expect(select).toHaveBeenCalledTimes(isTyping ? 0 : 1);
  // Ends the typing begun by `redirectKey`, which is kept outside the component.
  endWriting();
});
