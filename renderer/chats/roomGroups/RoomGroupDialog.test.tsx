// @vitest-environment jsdom
import { act } from 'react';
import { expect, it } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { RoomGroupDialog } from './RoomGroupDialog';

it('selects the old name for the user to replace, and keeps what the user types when the group is renamed elsewhere', async () => {
  const draw = pageForTest();
  const show = (name: string) =>
    draw(
      <RoomGroupDialog
        isOpen
        mode="rename"
        name={name}
        maxLength={60}
        saving={false}
        error={null}
        onCancel={() => {}}
        onSubmit={() => {}}
      />,
    );
  await show('Shops');
  const input = document.querySelector('input') as HTMLInputElement;
  input.focus();
  // "Shops" has five characters, so a full selection runs from 0 to 5. The dialog selects on focus
  // only while the field still equals `name`.
  expect([input.selectionStart, input.selectionEnd]).toEqual([0, 5]);
  await act(async () => {
    // Calls the prototype's setter because React tracks assignments to `input.value` itself and
    // would then ignore the input event as no change.
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(input, 'Our shops');
    input.dispatchEvent(new Event('input', { bubbles: true }));
  });
  // Only `name` changes here, and the dialog resets its text only on `isOpen` or `mode`.
  await show('Stores');
  expect(input.value).toBe('Our shops');
});
