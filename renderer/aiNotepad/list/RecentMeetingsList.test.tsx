// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { guardInput } from '../../foundation/inputGuard/guardInput';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { rememberServerId } from '../outbox/serverIds';
import type { NotepadMeeting } from '../records/meetingRecords';
import { aNote } from '../testRecords';
import { RecentMeetingsList } from './RecentMeetingsList';

// Called once at module level, before a test draws the list, so all tests here run with it in
// place.
guardInput();

/**
 * The IDs count up from the second argument: notes(3) has 1, 2 and 3, and notes(5001, 0) has 0 to
 * 5000. The shared old date keeps these notes out of the group "Today".
 */
const notes = (count: number, from = 1): NotepadMeeting[] =>
  Array.from({ length: count }, (_, at) => aNote(from + at, { updated_at: '2020-01-01T00:00:00Z' }));

const rows = () => [...document.querySelectorAll<HTMLElement>('[data-note-row]')];
const row = (id: number | string) => document.querySelector<HTMLElement>(`[data-note-row="${id}"]`);
const focusedId = () => document.activeElement?.getAttribute('data-note-row');
/**
 * Sends the key to the focused element, from which it bubbles up to the list. A test must
 * therefore focus a row or field first.
 */
const press = (key: string, more: KeyboardEventInit = {}) =>
  act(async () => document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, ...more })));

/** Waits until the rows have moved. Without a user action, they move only in the next frame. */
const nextFrame = () => act(() => new Promise<void>((resolve) => requestAnimationFrame(() => setTimeout(resolve))));

/**
 * jsdom has no CSS.escape. The stub returns the text unchanged, which is enough for IDs such as 3
 * or local-b.
 */
function drawList() {
  vi.stubGlobal('CSS', { escape: String });
  const draw = pageForTest();
  const calls = {
    loadMeetings: vi.fn(),
    onSelectMeeting: vi.fn(),
    onRowContextMenu: vi.fn(),
    onDeleteRow: vi.fn(),
    onRenameRow: vi.fn(),
    onRenameCommit: vi.fn(),
    onRenameCancel: vi.fn(),
    onReadAhead: vi.fn(),
  };
  // Each call replaces all earlier props. A prop that is left out returns to its default, so a
  // later call without renamingId ends the renaming.
  const show = (props: Partial<Parameters<typeof RecentMeetingsList>[0]>) =>
    draw(<RecentMeetingsList meetings={[]} {...calls} {...props} />);
  // Drawing null unmounts the list, but variables at module level, such as the last revealed note,
  // keep their values.
  return { show, calls, hide: () => draw(null) };
}

it('renders only the visible part of 5,000 notes, and reaches all of them by keyboard', async () => {
  const { show, calls } = drawList();
  await show({ meetings: notes(5000) });
  expect(rows().length).toBeLessThan(80);
  expect(row(1)?.tabIndex).toBe(0);
  row(1)?.focus();
  await press('End');
  // Row 5000 wasn't rendered before this key. It can take the focus because the row that is the
  // tab stop is rendered even outside the visible part.
  expect(focusedId()).toBe('5000');
  await press('ArrowUp');
  expect(focusedId()).toBe('4999');
  // The focused note comes first, then the next one in the direction of movement, then the one
  // just left.
  expect(calls.onReadAhead).toHaveBeenLastCalledWith(['4999', '4998', '5000']);
  await press('Enter');
  expect(calls.onSelectMeeting).toHaveBeenCalledWith(4999);
  await press('F10', { shiftKey: true });
  expect(calls.onRowContextMenu.mock.calls[0]?.[1].returnFocusTo).toBe(row(4999));
  await press('Delete', { ctrlKey: true });
  expect(calls.onDeleteRow).not.toHaveBeenCalled();
});

it('keeps its scroll position when the user leaves the notepad for a chat and returns', async () => {
  const { show, hide } = drawList();
  const list = () => document.querySelector('[data-testid="notepad-list"]') as HTMLElement;
  const props = { meetings: notes(5000), selectedId: 1, place: 'all' };
  await show(props);
  // Lets the list finish scrolling to the selected note. Otherwise, that could overwrite the
  // position set below.
  await nextFrame();
  list().scrollTop = 36_000;
  // Setting scrollTop in jsdom sends no scroll event, so the test sends one itself.
  await act(async () => list().dispatchEvent(new Event('scroll')));
  await hide();
  // Adds note 0 above the others. One more row of 36 pixels turns the position 36,000 into 36,036.
  await show({ ...props, meetings: notes(5001, 0) });
  await nextFrame();
  // After a note was added above, the visible rows stay in place.
  expect([list().scrollTop, row(1000)?.isConnected]).toEqual([36_036, true]);
  await show({ ...props, place: 'trash' });
  expect(list().scrollTop).toBe(0);
});

it('a click opens the note that was under the pointer before the rows moved', async () => {
  // jsdom measures every element as zero. Here, each row gets a box 40 pixels high at its current
  // index, so the third row begins at 80.
  vi.spyOn(HTMLElement.prototype, 'getBoundingClientRect').mockImplementation(function box(this: HTMLElement) {
    return new DOMRect(0, Math.max(rows().indexOf(this), 0) * 40, 100, this.matches('li') ? 40 : 400);
  });
  const { show, calls } = drawList();
  await show({ meetings: [...notes(2), aNote('local-b', { updated_at: '2020-01-01T00:00:00Z' })] });
  // The new note now has an ID from the server, and has moved up below the heading "Today".
  rememberServerId('local-b', 3);
  await show({ meetings: [...notes(2), aNote(3, { updated_at: new Date().toISOString() })] });
  await nextFrame();
  expect(rows().map(({ dataset }) => dataset.noteRow)).toEqual(['3', '1', '2']);
  // The pointer is at 5 and then at 85 pixels. Rows 3 and 2 are there now, but notes 1 and local-b
  // were there before. The clicks must therefore select 1 and 3, the latter being the new ID of
  // local-b.
  for (const place of [0, 2]) {
    for (const type of ['pointerdown', 'click']) {
      const event = new MouseEvent(type, { clientX: 5, clientY: place * 40 + 5, detail: 1, bubbles: true });
      Object.defineProperty(event, 'timeStamp', { value: performance.now() });
      await act(async () => rows()[place]?.dispatchEvent(event));
    }
  }
  expect(calls.onSelectMeeting.mock.calls).toEqual([[1], [3]]);
});

it('offers a button for more notes if the browser has no IntersectionObserver', async () => {
  const { show, calls } = drawList();
  await show({ meetings: notes(2), hasMore: true, page: 3 });
  expect(calls.loadMeetings).not.toHaveBeenCalled();
  // The button for more notes is drawn after the rows, so it is the last one. From page 3, it asks
  // for page 4.
  await act(async () => [...document.querySelectorAll('button')].at(-1)?.click());
  expect(calls.loadMeetings).toHaveBeenCalledExactlyOnceWith(4);
});

it("shows a note's status in a separate line below the title", async () => {
  const { show } = drawList();
  await show({ meetings: [aNote(1, { status: 'failed' }), aNote(2), aNote(3)] });
  // If the second row is missing, the comparison below is between equal numbers and fails.
  const [marked = 0, plain] = rows().map(({ style }) => Number.parseInt(style.height, 10));
  expect(marked).toBeGreaterThan(plain ?? marked);
  expect(Number.parseInt(row(2)?.style.top ?? '', 10)).toBe(Number.parseInt(row(1)?.style.top ?? '', 10) + marked);
  expect(row(1)?.querySelector(':scope > [data-status="attention"]')).not.toBeNull();
});

it('after a note is deleted, the next note has the keyboard focus, even if the user had to confirm the deletion in a dialog', async () => {
  const { show, calls } = drawList();
  await show({ meetings: notes(4) });
  row(2)?.focus();
  await press('Delete');
  expect(calls.onDeleteRow).toHaveBeenCalledOnce();
  // Removes the second note, which leaves 1, 3 and 4.
  await show({ meetings: notes(4).toSpliced(1, 1) });
  await nextFrame();
  expect(focusedId()).toBe('3');

  row(4)?.focus();
  await press('Backspace');
  const question = document.body.appendChild(document.createElement('div'));
  question.setAttribute('role', 'dialog');
  const answer = question.appendChild(document.createElement('button'));
  await act(async () => answer.focus());
  // Leaves 1 and 3. Note 4 was the last, so the focus goes to the note before it, although a
  // button in the open dialog has the focus at this moment.
  await show({ meetings: notes(3).toSpliced(1, 1) });
  await nextFrame();
  expect(focusedId()).toBe('3');
  question.remove();
});

it('when the user moves a note to another notebook, the next note gets the keyboard focus', async () => {
  const { show } = drawList();
  await show({ meetings: notes(3), movedNoteId: 2 });
  // The moved note's ID is withdrawn before the note leaves the list, so the list has to remember
  // which note was being moved.
  await show({ meetings: notes(3), movedNoteId: null });
  const choice = document.body.appendChild(document.createElement('div'));
  choice.setAttribute('role', 'dialog');
  // A div can take the focus from a script only if it has a tabindex.
  choice.tabIndex = -1;
  await act(async () => choice.focus());
  await show({ meetings: notes(3).filter(({ id }) => id !== 2) });
  await nextFrame();
  choice.remove();
  expect(focusedId()).toBe('3');
});

it('a new note keeps the keyboard focus when the server gives it another ID', async () => {
  const { show } = drawList();
  const made = aNote('local-a');
  await show({ meetings: [made, ...notes(2)] });
  row('local-a')?.focus();
  rememberServerId('local-a', 9);
  // The ID is also the React key of the row, so the old row element is removed and the focus has
  // to pass to a new one.
  await show({ meetings: [{ ...made, id: 9 }, ...notes(2)] });
  expect([focusedId(), row(9)?.tabIndex]).toEqual(['9', 0]);
});

it('when the user has renamed a note in the list, its row has the keyboard focus again', async () => {
  const { show, calls } = drawList();
  await show({ meetings: notes(2), renamingId: 2 });
  const field = row(2)?.querySelector('input') as HTMLInputElement;
  expect(document.activeElement).toBe(field);
  // The value is set without an input event, so the row must read it from the field when Enter is
  // pressed, and trim it.
  field.value = '  Winter ';
  await press('Enter');
  expect(calls.onRenameCommit).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ id: 2 }), 'Winter');
  expect(focusedId()).toBe('2');
  // The Enter that ends the renaming must not open the note as well.
  expect(calls.onSelectMeeting).not.toHaveBeenCalled();

  await show({ meetings: notes(2) });
  await show({ meetings: notes(2), renamingId: 1 });
  await press('Escape');
  expect(calls.onRenameCancel).toHaveBeenCalledOnce();
});

// No case passes notes, so the list is empty each time. It then checks for loading first, next for
// an error, then for a pending search, and only after these shows the text for an empty list.
it.each([
  ['is loading', { isLoading: true }, 'Loading notes…'],
  ['cannot be loaded', { error: 'x' }, "Couldn't load your notes."],
  ['is empty', {}, 'Your notes will appear here.'],
  ['has no search results yet', { searchQuery: 'a b', searchPending: true }, 'Searching all notes…'],
  ['has no search results', { searchQuery: 'a b', emptyScope: { q: 'a b' } }, 'No notes match “a b”.'],
])('shows a message while the list %s', async (_, props, text) => {
  const { show } = drawList();
  await show(props);
  expect(document.body.textContent).toContain(text);
});
