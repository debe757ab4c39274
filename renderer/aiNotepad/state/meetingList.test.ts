/*
 * Runs short sequences of slice actions and checks the state they leave behind: row order, which
 * text wins, what is selected or shown, and which notebook a note is in. Each state comes from
 * `notepadAfter`, which takes the actions in order and, optionally, an earlier state to continue
 * from, so one test can check several stages. Order matters, because the reducers decide from what
 * is already stored, such as the list's scope, a dirty editor or a queued entry. IDs are mixed on
 * purpose between numbers and strings, since both forms must refer to the same note.
 */
import { expect, test } from 'vitest';
import * as slice from '../aiNotepadSlice';
import type { OutboxEntry } from '../outbox/outbox';
import { aNote, notepadAfter } from '../testRecords';
import type { ListScope } from './listState';

/**
 * The default scope is an empty object rather than a missing one, so a second page with the same
 * scope counts as a refresh and is merged instead of replacing the list.
 */
const page = (ids: Array<string | number>, scope: ListScope = {}, more: object = {}) =>
  slice.meetingsLoaded({ meetings: ids.map((id) => aNote(id)), page: 1, hasMore: false, scope, ...more });
/**
 * Replaces the whole outbox with one entry. The cast is enough because the reducers used here read
 * only `kind` and `meetingId`.
 */
const queued = (meetingId: string | number, kind: OutboxEntry['kind'] = 'note_save') =>
  slice.outboxSynced({ entries: [{ kind, meetingId } as OutboxEntry] });

test('when the list of notes is loaded again, its rows stay in their places', () => {
  const listed = notepadAfter([page([5, 4, 3]), slice.meetingUpserted(aNote('local-1'))]);
  expect(listed.meetings.allIds).toEqual(['local-1', 5, 4, 3]);
  const refreshed = notepadAfter([page([9, 5, 8, 3])], listed);
  // The kept rows are local-1, 5, 4, 3. Note 9 comes before any known row, so it goes first. Note
  // 8 follows 5 in the page, so it goes right below 5. Note 4 stays although the page lacks it.
  expect(refreshed.meetings.allIds).toEqual([9, 'local-1', 5, 8, 4, 3]);
  // A different scope replaces the list, except for notes that have only a local ID. The records
  // of unlisted notes stay in `byId`.
  const other = notepadAfter([page([4], { view: 'trash' })], refreshed);
  expect(other.meetings.allIds).toEqual(['local-1', 4]);
  expect(other.meetings.byId.get(9)?.title).toBe('Note 9');
});

test.each([
  ['the user is typing', [slice.noteDraftChanged({ meetingId: 5, draft: '<p>mine</p>' })]],
  ['the text is waiting to be sent', [queued('5')]],
  ['the new note is waiting to be sent', [queued(5, 'create_note')]],
])('does not replace unsent text with the server’s copy while %s', (_, pending) => {
  // The blank excerpt doesn't count as text to protect, so the incoming one replaces it. The title
  // and the HTML aren't blank, so they are kept.
  const known = notepadAfter([
    slice.meetingUpserted(aNote(5, { title: 'Mine', notes_html: '<p>a</p>', excerpt: ' ' })),
  ]);
  const incoming = aNote(5, { title: 'Theirs', notes_html: '', excerpt: 'theirs', status: 'failed' });
  const { meetings } = notepadAfter([...pending, slice.meetingPushed({ meeting: incoming })], known);
  expect(meetings.byId.get(5)).toEqual({ ...incoming, title: 'Mine', notes_html: '<p>a</p>' });
});

test("a new note from another device appears in the list only if it matches the list's filters", () => {
  const push = slice.meetingPushed({ meeting: aNote(9, { notebook_id: 2 }), created: true });
  const listed = (scope: ListScope) => notepadAfter([page([1], scope), push]).meetings.allIds.includes(9);
  // The scopes run from no filter to the shared filter. Only the unfiltered list and notebook 2
  // accept the note.
  expect(
    [{}, { notebookId: 2 }, { notebookId: 3 }, { q: 'x' }, { view: 'trash' }, { filter: 'shared' }].map(listed),
  ).toEqual([true, true, false, false, false, false]);
  // The note would match this unfiltered list, but without `created` only its record is stored.
  const changed = notepadAfter([page([1]), slice.meetingPushed({ meeting: aNote(9), created: false })]);
  expect(changed.meetings.allIds).toEqual([1]);
});

test('sorts notes by time, with invalid times last and equal times by ID', () => {
  const times = { 1: '2026-01-02', 2: 'soon', 3: '2026-01-02', 4: '2026-03-01' };
  const notes = Object.entries(times).map(([id, updated_at]) => aNote(Number(id), { updated_at }));
  const { meetings } = notepadAfter([
    slice.notesHydrated({ meetings: notes }),
    slice.meetingsSortedForDisplay({ sort: 'edited' }),
  ]);
  // Notes 1 and 3 have equal times, so the higher ID comes first. The unreadable time of note 2
  // puts it last.
  expect(meetings.allIds).toEqual([4, 3, 1, 2]);
});

test('when an offline note gets its ID from the server, its text, edits and selection are kept', () => {
  // Note 7 is already listed when the local note receives that ID, as happens if the server's copy
  // arrives first. The two rows must become one.
  const state = notepadAfter([
    slice.meetingUpserted(aNote(7)),
    slice.meetingUpserted(aNote('local-1', { title: 'Mine', notes_html: '<p>a</p>' })),
    slice.noteDraftChanged({ meetingId: 'local-1', draft: '<p>ab</p>' }),
    slice.sectionEditOpened({ meetingId: 'local-1', section: 'summary', draft: 'x' }),
    slice.meetingSelected({ meetingId: 'local-1', focusNote: true }),
    queued('local-1'),
    slice.meetingIdReconciled({
      localId: 'local-1',
      serverId: 7,
      meeting: aNote(7, { title: 'Untitled', can_edit: true }),
    }),
  ]);
  expect(state.meetings.allIds).toEqual([7]);
  // The local title replaces "Untitled", and the local HTML survives because the server's record
  // has none.
  expect(state.meetings.byId.get(7)).toEqual({ id: 7, title: 'Mine', notes_html: '<p>a</p>', can_edit: true });
  expect(state.noteEditorByMeeting).toEqual({ 7: expect.objectContaining({ draft: '<p>ab</p>', dirty: true }) });
  expect(Object.keys(state.sectionEditByKey)).toEqual(['7:summary']);
  expect([state.selectedMeetingId, state.shownMeetingId, state.noteEditorFocusFor]).toEqual([7, 7, 7]);
  // The queued entry must follow the note. Otherwise its unsent text would no longer be protected
  // under the new ID.
  expect(state.outbox.entries[0]?.meetingId).toBe(7);
});

test('shows the previous note until the text of the next one has loaded', () => {
  // Selection is held back only for a note without an AI lifecycle whose HTML isn't a string, so
  // both fields are needed here.
  const plain = aNote(2, { has_ai_lifecycle: false, notes_html: null });
  const held = notepadAfter([
    slice.meetingUpserted(aNote(1)),
    slice.meetingUpserted(plain),
    slice.meetingSelected({ meetingId: 1 }),
    slice.meetingSelected({ meetingId: 2, holdUntilLoaded: true }),
    slice.meetingShown({ meetingId: 1 }),
  ]);
  expect([held.selectedMeetingId, held.shownMeetingId]).toEqual([2, 1]);
  expect(notepadAfter([slice.meetingShown({ meetingId: 2 })], held).shownMeetingId).toBe(2);
  // Deleting the selected note clears the selection, even though the ID is given as a string.
  const gone = notepadAfter([slice.meetingDeleted('2')], held);
  expect([gone.selectedMeetingId, gone.meetings.allIds]).toEqual([null, [1]]);
});

test("remembers the user's position in the open note until another note is selected", () => {
  const place = { text: 'Milk', caret: 3, line: 2, below: -4 };
  const left = notepadAfter([slice.meetingSelected({ meetingId: 1 }), slice.noteEditorLeft({ meetingId: '1', place })]);
  // The caret isn't null, so the editor is also asked to take focus when it opens again.
  expect([left.placeInNote, left.noteEditorFocusFor]).toEqual([place, '1']);
  expect(notepadAfter([slice.meetingSelected({ meetingId: 1, focusNote: true })], left).placeInNote).toEqual(place);
  // The editor of note 1 closes after note 2 is selected. Its late position must be ignored, or it
  // would be applied to the wrong note.
  const other = notepadAfter(
    [slice.meetingSelected({ meetingId: 2 }), slice.noteEditorLeft({ meetingId: 1, place })],
    left,
  );
  expect([other.placeInNote, other.noteEditorFocusFor]).toEqual([null, null]);
});

test("if the list of notes can't be loaded while offline, an error appears only when the list is empty", () => {
  const failed = slice.meetingsLoadFailed({ error: 'list_load_failed', offline: true });
  expect(notepadAfter([failed]).meetings.error).toBe('list_load_failed');
  // Starting a load clears the old error, and the offline failure doesn't set a new one because
  // note 1 is still listed.
  const { meetings } = notepadAfter([page([1]), slice.meetingsLoadStarted({ page: 1 }), failed]);
  expect([meetings.isLoading, meetings.error]).toEqual([false, null]);
});

test("a note's notebook changes when the note is moved, and when the notebook is deleted or restored", () => {
  const notebook = (id: number, title: string) => ({ id, title, noteCount: 1 });
  const filed = notepadAfter([
    slice.notebooksLoaded({ notebooks: [notebook(1, 'Alpha'), notebook(3, 'Zulu')] }),
    slice.notebookCreated({ notebook: notebook(2, 'mike') }),
    page([5], { notebookId: 1 }),
    slice.meetingUpserted(aNote(5, { notebook_id: 1, notebook: { id: 1, name: 'Alpha' } })),
    slice.meetingSelected({ meetingId: 5 }),
    slice.meetingNotebookChanged({ meetingId: 5, notebookId: '2' }),
  ]);
  // The lowercase "mike" sorts between the others, so case is ignored. Moving the note takes Alpha
  // from 1 to 0 and mike from 1 to 2.
  expect(filed.notebooks.items.map(({ title, noteCount }) => `${title} ${noteCount}`)).toEqual([
    'Alpha 0',
    'mike 2',
    'Zulu 1',
  ]);
  expect(filed.meetings.byId.get(5)).toMatchObject({ notebook_id: 2, notebook: { id: '2', name: 'mike' } });
  // The list shows notebook 1 only, so the moved note leaves it but stays selected as a note
  // outside the list.
  expect([filed.meetings.allIds, filed.selectedOutsideList]).toEqual([[], true]);

  const removed = notepadAfter(
    [slice.listViewChanged({ selection: { kind: 'notebook', id: 2 } }), slice.notebookRemoved({ notebookId: 2 })],
    filed,
  );
  expect(removed.listView.selection).toEqual({ kind: 'view', key: 'all' });
  expect(removed.meetings.byId.get(5)).toMatchObject({ notebook_id: null, notebook: null });
  // The removed notebook's notes no longer refer to it, so `meetingIds` says which ones to put
  // back. Position 9 is past the end, so the notebook goes last.
  const restored = notepadAfter(
    [slice.notebookRestored({ notebook: notebook(2, 'mike'), at: 9, meetingIds: [5] })],
    removed,
  );
  expect(restored.notebooks.items.at(-1)?.id).toBe(2);
  expect(restored.meetings.byId.get(5)?.notebook_id).toBe(2);
});
