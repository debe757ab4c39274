// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { expect, test } from 'vitest';
import { endSession } from '../../foundation/session/sessionLife';
import { settle } from '../../foundation/testing/settle';
import { signInToNotes } from '../testing/signInToNotes';
import { pickRecordingTitle } from './recordingFacts';
import {
  deleteSavedRecording,
  keepRecording,
  loadSavedRecordings,
  loadTranscriptLines,
  type SavedRecording,
  savedRecordings,
  saveTranscriptLine,
  updateSavedRecording,
} from './savedRecordings';

const recording: SavedRecording = {
  noteId: 'local-1',
  title: null,
  titleIsStandIn: false,
  startedAt: 5,
  endsAt: null,
  calendarEventId: null,
  calendarProvider: null,
  notebookId: null,
  html: '',
  pending: null,
};
const line = { id: 'a', source: 'mic' as const, text: 'Hello', atMs: 3 };

// User 77 is chosen because the ID begins with 7: the separators in the database keys must keep
// the two users' ranges apart.
test('returns stored recordings only to the user who made them, until they are deleted', async () => {
  await signInToNotes(7);
  keepRecording(recording);
  // This note ID begins with the other one, `local-1`, so deleting that recording must not take
  // this one along. The later start also puts it second after loading.
  keepRecording({ ...recording, noteId: 'local-10', startedAt: 9 });
  updateSavedRecording('local-1', { html: '<p>Secret</p>' });
  saveTranscriptLine('local-1', line);
  // The functions above start their database writes without waiting for them, so the test has to
  // wait before the session ends.
  await settle();
  endSession();
  // Ending the session empties the list in memory. The stored rows remain, as the second sign-in
  // of user 7 shows.
  expect(savedRecordings()).toEqual([]);

  await signInToNotes(77);
  await loadSavedRecordings();
  expect([savedRecordings(), await loadTranscriptLines('local-1')]).toEqual([[], []]);

  await signInToNotes(7);
  await loadSavedRecordings();
  // The typed text was added by `updateSavedRecording`, so finding it here shows that changes are
  // stored as well as the first version.
  expect(savedRecordings()).toMatchObject([{ noteId: 'local-1', html: '<p>Secret</p>' }, { noteId: 'local-10' }]);
  expect(await loadTranscriptLines('local-1')).toEqual([line]);
  deleteSavedRecording('local-1');
  await settle();
  // Loading again reads the database, which shows that the deletion reached the stored rows and
  // not just the list in memory.
  await signInToNotes(7);
  await loadSavedRecordings();
  expect([savedRecordings().map(({ noteId }) => noteId), await loadTranscriptLines('local-1')]).toEqual([
    ['local-10'],
    [],
  ]);
});

test.each([
  [{ contextTitle: ' Budget ', rowTitle: 'Other' }, ' Budget '],
  [{ title: 'Zoom call', titleIsStandIn: true, rowTitle: 'Zoom call' }, undefined],
  [{ title: 'Zoom call', titleIsStandIn: true, rowTitle: 'Renamed' }, 'Renamed'],
  [{ title: 'Mine' }, 'Mine'],
  [{}, undefined],
])('a recording with the data %j gets the title %j', (given, title) => {
  expect(pickRecordingTitle(given)).toBe(title);
});
