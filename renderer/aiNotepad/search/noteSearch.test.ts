/*
 * Checks how notes are matched to typed words, sorted for editing, and merged with server results.
 * The records come from aNote with a few fields overridden, and results are compared by id, so
 * order counts.
 */
import { expect, test } from 'vitest';
import { aNote } from '../testRecords';
import { editableNotesByRecency, filterNotesByQuery, keepShownOrder, mergeNoteSearchResults } from './noteSearch';

const ids = (notes: ReadonlyArray<{ id: unknown }>) => notes.map(({ id }) => id);

test('finds notes by the words of their text, ignoring accents', () => {
  const notes = [
    aNote(1, { notes_html: '<p>Café</p><p>Berlin &amp; Paris</p>' }),
    aNote(2, { notes: 'CAFE', notes_html: null }),
    aNote(3, { excerpt: 'caféberlin' }),
  ];
  expect(ids(filterNotesByQuery(notes, ' cafe '))).toEqual([1, 2, 3]);
  // Terms may match in another order than typed, but each must occur: note 2 has "cafe" and lacks
  // "paris".
  expect(ids(filterNotesByQuery(notes, 'paris café'))).toEqual([1]);
  // Terms match inside words. Note 1 doesn't match because its closing paragraph tag becomes a
  // space, giving "cafe berlin".
  expect(ids(filterNotesByQuery(notes, 'feber'))).toEqual([3]);
  // A blank query has no terms, so nothing is filtered out.
  expect(ids(filterNotesByQuery(notes, ' '))).toEqual([1, 2, 3]);
});

test('lists the notes that the user can edit: first the pinned ones, then the most recently edited', () => {
  const notes = [
    aNote(1, { updated_at: '2026-01-01' }),
    aNote(2, { updated_at: '2026-01-02' }),
    aNote(3, { pinned: true }),
    aNote(4, { can_edit: false }),
    aNote(5, { deleted_at: '2026-01-01' }),
    aNote(6),
  ];
  expect(ids(editableNotesByRecency(notes))).toEqual([3, 2, 1, 6]);
});

test('visible notes keep their order when the server finds more notes', () => {
  const shown = keepShownOrder(
    ['2', '1'],
    [aNote(1), aNote(2, { pinned: true }), aNote(3), aNote(4, { pinned: true })],
  );
  // Pinned note 4 goes below 2, the last pinned row; 3 goes to the end.
  expect(shown.ids).toEqual(['2', '4', '1', '3']);

  const search = (answeredQuery: string | null) =>
    mergeNoteSearchResults({
      query: 'note ',
      pool: [aNote(1)],
      serverRows: [aNote(1), aNote(9, { title: 'Found inside' })],
      answeredQuery,
      shown: [],
    });
  // The answer belongs to other text than "note", so row 9 is held back.
  expect(search('no')).toMatchObject({ ids: ['1'], pending: true });
  expect(search('note')).toMatchObject({ ids: ['1', '9'], pending: false });
});
