// @vitest-environment jsdom
import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { Dialog } from '../../foundation/dialogs/Dialog';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { NoteTitleEditor } from './NoteTitleEditor';

test('Escape cancels renaming a note, but does not close the dialog around the title', async () => {
  const onClose = vi.fn();
  await pageForTest()(
    <Dialog opened onClose={onClose} title="Note">
      <NoteTitleEditor id="title" title="Plan" onRename={() => {}} />
    </Dialog>,
  );
  // Waits until the dialog has taken the keyboard focus, which happens shortly after rendering.
  await act(() => new Promise((resolve) => setTimeout(resolve, 50)));
  // The title is a button until it is clicked. The click replaces it with the input that is looked
  // up next.
  await act(async () => document.querySelector<HTMLElement>('#title button')?.click());
  const field = document.querySelector('#title input') as HTMLInputElement;
  // Must bubble: React handles events above the field, so `onKeyDown` wouldn't run otherwise.
  await act(async () => field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true })));
  // `field` was looked up before the key press, so `isConnected` being false shows that this very
  // input has left the page.
  expect([field.isConnected, onClose.mock.calls]).toEqual([false, []]);
});

test.each([
  ['Enter', true, 'text'],
  ['Enter, where nobody can write,', false, 'title'],
  ['Escape', true, 'title'],
])(
  'after %s, the text or the title has the keyboard focus (the text is editable: %s)',
  async (key, canWrite, place) => {
    // Keeps the contract of `onWriteOn`: it either moves the focus and returns true, or leaves the
    // focus alone and returns false, after which the editor has to place it.
    const onWriteOn = () => {
      if (canWrite) document.querySelector('textarea')?.focus();
      return canWrite;
    };
    await pageForTest()(
      <>
        <NoteTitleEditor id="title" title="Plan" onRename={() => {}} onWriteOn={onWriteOn} />
        <textarea />
      </>,
    );
    await act(async () => document.querySelector<HTMLElement>('#title button')?.click());
    const field = document.querySelector('#title input') as HTMLInputElement;
    // The first column serves as test name and key. 'Enter, where nobody can write,' is cut at its
    // first comma and gives 'Enter'; 'Escape' has no comma and stays whole.
    const pressed = { key: key.split(',')[0], bubbles: true };
    await act(async () => field.dispatchEvent(new KeyboardEvent('keydown', pressed)));
    expect(document.activeElement?.tagName).toBe(place === 'text' ? 'TEXTAREA' : 'BUTTON');
  },
);

test('a title that a colleague has changed meanwhile stays when the user leaves the field without typing', async () => {
  const onRename = vi.fn();
  const draw = pageForTest();
  await draw(<NoteTitleEditor id="title" title="Plan" onRename={onRename} />);
  await act(async () => document.querySelector<HTMLElement>('#title button')?.click());
  // Passes the new title while the field is open. The field still contains 'Plan', so saving its
  // text on blur would undo the colleague's change.
  await draw(<NoteTitleEditor id="title" title="Plan B" onRename={onRename} />);
  await act(async () => document.querySelector('input')?.blur());
  expect(onRename).not.toHaveBeenCalled();
});

test('a new title is saved when the user closes the window without pressing Enter', async () => {
  const onRename = vi.fn();
  await pageForTest()(<NoteTitleEditor id="title" title="Plan" onRename={onRename} />);
  await act(async () => document.querySelector<HTMLElement>('#title button')?.click());
  // Setting the value without an input event is enough, because the field is uncontrolled and
  // reads its text from the element when it ends.
  (document.querySelector('#title input') as HTMLInputElement).value = 'Plan B';
  await act(async () => dispatchEvent(new Event('pagehide')));
  // Comparing the whole list of calls also checks that the name is saved only once.
  expect(onRename.mock.calls).toEqual([['Plan B']]);
});
