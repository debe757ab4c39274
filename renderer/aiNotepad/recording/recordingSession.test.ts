// @vitest-environment jsdom
import { beforeEach, expect, test } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { store } from '../../foundation/store/store';
import { pickRecordingTitle } from './recordingFacts';
import {
  clearRecordingSession,
  type RecordingSession,
  readRecordingSession,
  saveRecordingSession,
} from './recordingSession';

/**
 * Dispatching again replaces the signed-in user without a sign-out in between. The domain stays
 * the same, so only the user ID separates one person's recordings from another's.
 */
const signIn = (currentUserId: number) =>
  store.dispatch(
    authSliceActions.setCredentials({ sessionId: 't', currentUserId, isLoggedIn: true, domain: 'acme.example' }),
  );
const session: RecordingSession = {
  noteId: 'local-1',
  title: null,
  titleIsStandIn: false,
  startedAt: 5,
  endsAt: null,
  calendarEventId: null,
  calendarProvider: null,
  html: '',
  pending: null,
};

beforeEach(() => localStorage.clear());

test('keeps a recording for its person alone, also over the recording of another', () => {
  signIn(7);
  // Nothing is kept yet and no base is given, so the patch has nothing to be laid over and is
  // dropped.
  saveRecordingSession({ html: 'lost' });
  expect(readRecordingSession()).toBeNull();
  saveRecordingSession({ html: '<p>Secret</p>' }, session);
  // Without a base the patch goes over the last kept recording, so the typed text from the save
  // before must survive.
  saveRecordingSession({ title: 'Plan' });

  signIn(8);
  expect(readRecordingSession()).toBeNull();
  saveRecordingSession({}, { ...session, noteId: 'local-2' });
  // Clears only what user 8 has just stored. User 7's entry lies under another key and must come
  // back whole below.
  clearRecordingSession();

  signIn(7);
  expect(readRecordingSession()).toEqual({ ...session, html: '<p>Secret</p>', title: 'Plan' });
});

test('a new recording leaves alone what the last one could not hand over', () => {
  signIn(7);
  const failed = { ...session, pending: { transcript: 'All that was said' } };
  saveRecordingSession({}, failed);
  // The note ID differs from that of the last kept recording, so this one is appended instead of
  // replacing it.
  saveRecordingSession({}, { ...session, noteId: 'local-2' });
  saveRecordingSession({ html: 'second' });
  expect(readRecordingSession()).toMatchObject({ noteId: 'local-2', html: 'second' });
  // Removes the last entry only, which makes the failed recording the current one again.
  clearRecordingSession();
  expect(readRecordingSession()).toEqual(failed);
  clearRecordingSession();
  expect(readRecordingSession()).toBeNull();
});

test.each([
  [{ contextTitle: ' Budget ', rowTitle: 'Other' }, ' Budget '],
  [{ title: 'Zoom call', titleIsStandIn: true, rowTitle: 'Zoom call' }, undefined],
  [{ title: 'Zoom call', titleIsStandIn: true, rowTitle: 'Renamed' }, 'Renamed'],
  [{ title: 'Mine' }, 'Mine'],
  [{}, undefined],
])('%j is titled %j', (given, title) => {
  expect(pickRecordingTitle(given)).toBe(title);
});
