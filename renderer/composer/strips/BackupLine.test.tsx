// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { guardInput } from '../../foundation/inputGuard/guardInput';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { BackupLine } from './BackupLine';

it('returns to the message after the waiting time was chosen with the mouse, but not with the keyboard', async () => {
  guardInput();
  // Both callbacks are mocks, so the minutes that reach the parent can be compared at the end.
  const [onWait, onClear] = [vi.fn(), vi.fn()];
  await pageForTest()(
    <>
      <BackupLine roomId={5} minutes={60} picker={null} hasChoice={false} onWait={onWait} onClear={onClear} />
      <textarea id="editableDiv" />
    </>,
  );
  const select = document.querySelector('select') as HTMLSelectElement;
  const choose = (minutes: string) => {
    select.value = minutes;
    return act(async () => void select.dispatchEvent(new Event('change', { bubbles: true })));
  };
  // With focus but no press on the select, the first change counts as a keyboard choice: 120 is
  // reported and the focus stays.
  select.focus();
  await choose('120');
  expect(document.activeElement).toBe(select);
  // This press has the select as its target, so the next change counts as a mouse choice: 240 is
  // reported and the focus moves to the textarea.
  select.dispatchEvent(new MouseEvent('pointerdown', { bubbles: true }));
  await choose('240');
  expect(document.activeElement?.id).toBe('editableDiv');
  expect(onWait.mock.calls).toEqual([[120], [240]]);
});
