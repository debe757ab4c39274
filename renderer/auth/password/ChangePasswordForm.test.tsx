// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { ChangePasswordForm } from './ChangePasswordForm';

/**
 * Created with `vi.hoisted` because the factory of `vi.mock` runs before the other code of this
 * module.
 */
const updatePassword = vi.hoisted(() => vi.fn());
vi.mock('../actions/updatePassword', () => ({ updatePassword }));

const fields = () => [...document.querySelectorAll<HTMLInputElement>('form input')];
const back = () => document.querySelector<HTMLButtonElement>('main button');

async function submit(...texts: string[]) {
  // React tracks the value through a setter on the element itself. The setter of the prototype
  // bypasses it, so that React sees a difference at the input event and calls `onChange`.
  const { set } = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value') ?? {};
  for (const [place, field] of fields().entries()) {
    await act(async () => {
      set?.call(field, texts[place]);
      field.dispatchEvent(new Event('input', { bubbles: true }));
    });
  }
  await act(async () => document.querySelector('form')?.requestSubmit());
}

it('the form for a new password focuses the invalid field, and is locked while the password is being changed', async () => {
  await pageForTest()(<ChangePasswordForm />);
  const [current, password, confirmation] = fields();

  // 'abcd' has four characters and the minimum is five, so the new password is refused although
  // both entries match.
  await submit('old', 'abcd', 'abcd');
  expect(document.activeElement).toBe(password);
  await submit('old', 'abcde', 'abcdf');
  expect(document.activeElement).toBe(confirmation);
  expect(updatePassword).not.toHaveBeenCalled();

  updatePassword.mockReturnValue({ type: 'change' });
  await submit('old', 'abcde', 'abcde');
  expect([back()?.disabled, current?.readOnly, document.activeElement]).toEqual([true, true, current]);
  // The third argument is the callback that unlocks the form. The mock never calls it, so the form
  // stays locked until the test does.
  const [, , onFailure] = updatePassword.mock.lastCall ?? [];
  await act(async () => onFailure());
  expect([back()?.disabled, current?.readOnly, current?.value]).toEqual([false, false, 'old']);
});
