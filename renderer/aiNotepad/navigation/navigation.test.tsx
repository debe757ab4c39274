// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import type { NotepadNotebook } from '../records/notebookRecords';
import { deleteNotebookBody } from './DeleteNotebookDialog';
import { leaveNotebookMessage } from './leaveNotebookMessage';
import { NewNotebookDialog } from './NewNotebookDialog';
import { NotepadNavigation } from './NotepadNavigation';
import { noteDragType } from './noteDrag';

/**
 * The first notebook can be left and its sharing viewed, while the second refuses notes. Neither
 * sets canDelete, which still leaves deletion on offer.
 */
const notebooks: NotepadNotebook[] = [
  { id: 1, title: 'Stores', noteCount: 3, canLeave: true, canViewSharing: true },
  { id: 2, title: 'Ideas', noteCount: 0, canFile: false },
];
/**
 * Every action has a callback, so which menu entries appear depends on the notebook's own flags.
 */
const calls = {
  onSelect: vi.fn(),
  onNewNotebook: vi.fn(),
  onCollapse: vi.fn(),
  onDropNote: vi.fn(),
  onRenameNotebook: vi.fn(),
  onDeleteNotebook: vi.fn(),
  onShareNotebook: vi.fn(),
  onLeaveNotebook: vi.fn(),
  onNewNoteInNotebook: vi.fn(),
};

/**
 * The cast hides a null from the type checker if no such row is drawn.
 */
const row = (id: number) => document.querySelector<HTMLElement>(`[data-notebook="${id}"]`) as HTMLElement;
/**
 * Sends the key to whatever has the focus, so a test must focus something first. The event has to
 * bubble to reach React's listener at the root, and `act` waits for the resulting updates.
 */
const press = (key: string, more: KeyboardEventInit = {}) =>
  act(async () => document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, ...more })));
/**
 * Reads the page anew on each call, so the result is current even after the menu has opened or
 * closed.
 */
const entries = () => [...document.querySelectorAll<HTMLElement>('[role="menuitem"]')];

beforeEach(() => {
  vi.resetAllMocks();
  // The test page lacks CSS.escape and scrollIntoView. Plain String is enough for the numeric IDs
  // used here.
  vi.stubGlobal('CSS', { escape: String });
  Element.prototype.scrollIntoView = () => {};
});

/**
 * The selected ID is the string "1" while the notebook's is the number 1, so the current row is
 * found only if the comparison ignores the type.
 */
const drawNavigation = (isOnline = true) =>
  pageForTest()(
    <NotepadNavigation
      selection={{ kind: 'notebook', id: '1' }}
      notebooks={notebooks}
      canCreateNotebook={isOnline}
      canEditNotebooks={isOnline}
      {...calls}
    />,
  );

/**
 * Gives a plain event just the parts of dataTransfer that the rows need; getData returns "7" for
 * every type. The result tells whether the row cancelled the event, which is how a drop target
 * accepts a drag.
 */
async function drag(type: string, target: HTMLElement, kind: string): Promise<boolean> {
  const event = new Event(type, { bubbles: true, cancelable: true });
  const dataTransfer = { types: [kind], getData: () => '7', dropEffect: '' };
  await act(async () => target.dispatchEvent(Object.assign(event, { dataTransfer })));
  return event.defaultPrevented;
}

it('a notebook to which the user can add notes accepts dropped notes, but no files', async () => {
  await drawNavigation();
  // The count 3 directly follows the title, and a count of 0 isn't drawn.
  expect([row(1).textContent, row(2).textContent]).toEqual(['Stores3', 'Ideas']);
  expect(row(1).getAttribute('aria-current')).toBe('page');
  expect(await drag('dragover', row(1), 'Files')).toBe(false);
  // Refused because of canFile: false, although the drag does carry a note.
  expect(await drag('dragover', row(2), noteDragType)).toBe(false);
  expect(await drag('dragover', row(1), noteDragType)).toBe(true);
  await drag('drop', row(1), noteDragType);
  expect(calls.onDropNote).toHaveBeenCalledExactlyOnceWith('7', 1);
});

it('renames a notebook by keyboard', async () => {
  await drawNavigation();
  row(1).focus();
  await press('F2');
  const field = document.activeElement as HTMLInputElement;
  expect(field.value).toBe('Stores');
  // Set without an input event, so the rename field has to read its value from the page when Enter
  // is pressed.
  field.value = 'Shops';
  await press('Enter');
  expect(calls.onRenameNotebook).toHaveBeenCalledExactlyOnceWith(1, 'Shops');
  // The row was replaced by the field and drawn again, so this checks that the focus was actively
  // put back.
  expect(document.activeElement).toBe(row(1));
});

it.each([
  ['the right mouse button', { button: 2 }],
  ['Ctrl and the left mouse button, as on macOS', { button: 0, ctrlKey: true }],
])('opens the menu of a notebook with %s', async (_, mouse) => {
  await drawNavigation();
  const event = new MouseEvent('contextmenu', { bubbles: true, cancelable: true, ...mouse });
  await act(async () => row(1).dispatchEvent(event));
  expect(entries()).not.toEqual([]);
});

it('while offline, the user can add notes to a notebook, but not change the notebook', async () => {
  await drawNavigation(false);
  row(1).focus();
  await press('F2');
  // F2 has no effect, because the row gets no rename callback while editing is off.
  expect(document.activeElement).toBe(row(1));
  await press('F10', { shiftKey: true });
  // The focus arrives with a delay, hence the waiting. It skips "Rename", which comes first but is
  // disabled.
  await vi.waitFor(() => expect(document.activeElement?.textContent).toBe('New note here'));
  const disabled = entries().filter((entry) => entry.hasAttribute('data-disabled'));
  expect(disabled.map(({ textContent }) => textContent)).toEqual([
    'Rename',
    'Share…',
    'Remove my access',
    'Delete notebook',
  ]);
  // Index 3 is "Delete notebook". Clicking a disabled entry must not reach its callback.
  await act(async () => disabled[3]?.click());
  expect(calls.onDeleteNotebook).not.toHaveBeenCalled();
  await act(async () => (document.activeElement as HTMLElement).click());
  expect(calls.onNewNoteInNotebook).toHaveBeenCalledWith(1);
  expect(document.activeElement).toBe(row(1));
});

// The first two names are turned down before onCreate is called. The third is refused by onCreate
// with null, and the fourth makes it reject.
it.each([
  ['…!', 'Notebook name must contain at least one letter or number.'],
  ['  sTORES ', 'A notebook named “sTORES” already exists. Choose a different name.'],
  ['Taken elsewhere', 'That name could not be used. Try a different one.'],
  ['Unheard', 'The server could not be reached. Please try again.'],
])('shows the reason if no notebook with the name %j can be created', async (name, reason) => {
  const onCreate = vi.fn(() => (name === 'Unheard' ? Promise.reject(new Error('down')) : Promise.resolve(null)));
  const props = { isOpen: true, isOnline: true, existingTitles: ['Stores'], onCreate, onCancel: vi.fn() };
  await pageForTest()(<NewNotebookDialog {...props} />);
  const field = document.querySelector('input') as HTMLInputElement;
  // React remembers the last value set through the element itself and would ignore an input event
  // without a difference. Calling the prototype's setter goes round that memory, so the change is
  // noticed.
  Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(field, name);
  await act(async () => field.dispatchEvent(new Event('input', { bubbles: true })));
  await act(async () => field.form?.requestSubmit());
  expect(document.body.textContent).toContain(reason);
  expect(onCreate).toHaveBeenCalledTimes(['Taken elsewhere', 'Unheard'].includes(name) ? 1 : 0);
});

it('says what happens to the notes when a notebook is deleted or left', () => {
  // Compares only the first sentence. An unknown count (undefined) must read differently from a
  // known count of 0.
  expect([undefined, 0, 1, 5].map((count) => deleteNotebookBody(count).split('. ')[0])).toEqual([
    "Its notes won't be deleted",
    'It has no notes',
    "Its note won't be deleted",
    "Its 5 notes won't be deleted",
  ]);
  // Without a count, the message has no sentence about filed notes, so the pattern finds nothing
  // and the result is undefined.
  expect([undefined, 1, 4].map((count) => /The (.*?) you filed/.exec(leaveNotebookMessage(count))?.[1])).toEqual([
    undefined,
    'note',
    '4 notes',
  ]);
});
