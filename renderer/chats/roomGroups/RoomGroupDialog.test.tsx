// @vitest-environment jsdom
import { act } from 'react';
import { expect, it } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { RoomGroupDialog } from './RoomGroupDialog';

it('keeps the name that the user is typing when the group is renamed on another device', async () => {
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
  await act(async () => {
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(input, 'Our shops');
    input.dispatchEvent(new Event('input', { bubbles: true }));
  });
  await show('Stores');
  expect(input.value).toBe('Our shops');
});
