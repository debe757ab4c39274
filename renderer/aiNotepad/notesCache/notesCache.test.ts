// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { store } from '../../foundation/store/store';
import { actionItemsLoaded, artifactsReady, meetingsLoaded, meetingUpserted } from '../aiNotepadSlice';
import { unsentFiles } from '../capture/unsentFiles';
import {
  deleteSavedRecording,
  keepRecording,
  loadSavedRecordings,
  type SavedRecording,
  savedRecordings,
  unloadSavedRecordings,
} from '../recording/savedRecordings';
import { signInToNotes } from '../testing/signInToNotes';
import { aNote } from '../testRecords';
import { cacheDetail, cacheList } from './cacheThunks';
import { currentNotesUserId } from './currentNotesUserId';
import { readNoteCopy, writeNoteCopy } from './noteCopies';
import { notesCacheKey, userKeyRange } from './noteKeys';
import { notesCache } from './notesCache';
import type { NotesCacheRow } from './notesRows';
import { planCacheSweep } from './planCacheSweep';
import { sweep } from './sweep';

const { dispatch, getState } = store;
const notepad = () => getState().aiNotepad;

describe('cache keys', () => {
  // A number and a string with spaces around it give the same key part, so 4 and ' 4 ' are the
  // same user. One unusable part, such as NaN, a blank text or an ID with a colon, makes the whole
  // key null.
  it.each([
    [4, 9, '4:9'],
    [' 4 ', 'list', '4:list'],
    ['4:2', 9, null],
    [4, ' ', null],
    [Number.NaN, 9, null],
  ])('the user %o and the ID %o have the cache key %o', (userId, id, key) => {
    expect(notesCacheKey(userId, id)).toBe(key);
  });

  it('the range of a user’s database keys contains no keys of other users', () => {
    // If the range were null, both bounds would be empty, no key would lie between them and the
    // check below would fail.
    const { lower = '', upper = '' } = userKeyRange(4) ?? {};
    const isWithin = (key: string) => key >= lower && key < upper;
    // The bounds are `4:` and `4;`. The key `42:1` sorts before `4:`, because the character `2`
    // comes before the colon.
    expect(['4:1', '4:list', '42:1', '3:1'].map(isWithin)).toEqual([true, true, false, false]);
  });
});

describe('stored notes', () => {
  beforeEach(() => signInToNotes(7));

  it('the sign-in page deletes the notes of the last user, but not a recording that the server has not saved yet', async () => {
    await dispatch(cacheDetail(aNote(1, { notes_html: '<p>One</p>' })));
    keepRecording({ noteId: '1', title: 'Weekly', startedAt: 1 } as SavedRecording);
    // `clearAll` learns the user IDs from the keys of stored notes, so the note stored above is
    // what leads it to this user's data.
    await notesCache.clearAll();
    expect((await notesCache.read(currentNotesUserId(getState()) ?? '')).meetings).toEqual([]);
    // Unloading first makes the check depend on what is still stored, not on what `keepRecording`
    // left in memory.
    unloadSavedRecordings();
    await loadSavedRecordings();
    expect(savedRecordings()).toMatchObject([{ title: 'Weekly' }]);
    // The tests in this file share one database, so the recording must not remain for the next
    // ones.
    deleteSavedRecording('1');
  });

  it('returns stored notes in the order of the list, and only to their own user', async () => {
    // Note 2 comes first in the list although its key sorts after that of note 1. The check would
    // fail if `read` returned the notes in key order.
    const meetings = [aNote(2, { updated_at: '2026-01-02' }), aNote(1)];
    dispatch(meetingsLoaded({ meetings, page: 1, hasMore: false, scope: {} }));
    await dispatch(cacheList(meetings));
    await dispatch(cacheDetail(aNote(1, { notes_html: '<p>One</p>' })));
    const owner = currentNotesUserId(getState()) ?? '';
    expect(await notesCache.read(owner)).toMatchObject({
      meetings: [{ id: 2 }, { id: 1, notes_html: '<p>One</p>' }],
      dropped: 0,
    });
    expect((await notesCache.read('8@acme')).meetings).toEqual([]);
    // Signing out deletes the notes from this device.
    await signInToNotes(8);
    // Checks repeatedly, because the deletion may still be running when the sign-in has finished.
    await vi.waitFor(async () => expect((await notesCache.read(owner)).meetings).toEqual([]));
  });

  it('to save space, deletes stored texts and then whole notes, but not the open note', async () => {
    const userId = currentNotesUserId(getState()) ?? '';
    // Note 1 is stored first, so it would also be the first to lose its text. Only its being open
    // protects it below.
    for (const id of [1, 2]) await dispatch(cacheDetail(aNote(id, { notes_html: `<p>${id}</p>` })));
    // With a limit of 0, every text is too much. The limit for the other data keeps its usual
    // value, so note 2 loses its text but stays in the list.
    await sweep(userId, { openMeetingId: 1, caps: { bodyBytes: 0 } });
    const { meetings } = await notesCache.read(userId);
    expect(meetings).toMatchObject([
      { id: 1, notes_html: '<p>1</p>' },
      { id: 2, notes_html: null },
    ]);
    // Now the other data is over its limit too, so note 2 is deleted completely. Note 1 stays,
    // even though the limit is still exceeded.
    await sweep(userId, { openMeetingId: 1, caps: { rowBytes: 0 } });
    expect((await notesCache.read(userId)).meetings).toMatchObject([{ id: 1 }]);
  });

  it('an upload counts as interrupted when the main window restarts, but not when a note window opens', async () => {
    unsentFiles.keep(new File(['x'], 'talk.mp3'), 5);
    const lacking = [];
    for (const query of ['?noteWindow=5', '/', '?noteWindow=5']) {
      history.replaceState(null, '', query);
      await signInToNotes(7);
      lacking.push(notepad().lackingFile);
    }
    // Restores the address before the check, so that later tests don't run as a note window even
    // if this check fails.
    history.replaceState(null, '', '/');
    expect(lacking).toEqual([[], ['5'], ['5']]);
  });

  it('keeps the AI-written parts of the 40 notes that were stored last', async () => {
    // Stores one note more than the 40 that are kept. Each write is awaited, so note 1 is certain
    // to be the oldest.
    for (let id = 1; id <= 41; id += 1) {
      dispatch(meetingUpserted(aNote(id, { status: 'completed' })));
      dispatch(artifactsReady({ meetingId: id, summary: null, decisions: [`d${id}`], risks: [], themes: [] }));
      dispatch(actionItemsLoaded({ meetingId: id, items: [{ id: `i${id}` }] }));
      await dispatch(writeNoteCopy(id));
    }
    // Empties the state first, so that the parts of note 41 checked below must come from the
    // stored copy.
    dispatch({ type: 'navigation/resetStates' });
    await signInAgain();
    expect(await dispatch(readNoteCopy(1))).toBe(false);
    expect(await dispatch(readNoteCopy(41))).toBe(true);
    expect(notepad().artifactsByMeeting['41']).toMatchObject({ status: 'ready', decisions: ['d41'] });
  });
});

/** Simulates a reload of the page, without a sign-out. */
async function signInAgain(): Promise<void> {
  const { authSliceActions } = await import('../../auth/authSlice');
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true, domain: 'acme' }));
}

describe('planCacheSweep', () => {
  // The size of a text includes the quotation marks of its JSON form, so 100 characters count as
  // 102 and the three rows below have 306 in total.
  const row = (key: string, lastOpenedAt: number, length = 100) =>
    ({
      key,
      lastOpenedAt,
      cachedAt: 0,
      meetingId: key,
      v: 1,
      meeting: { id: key, notes_html: 'x'.repeat(length) },
    }) as NotesCacheRow;
  // The rows are deliberately not sorted by `lastOpenedAt`; the plan has to find the order a, b, c
  // itself.
  const rows = [row('c', 3), row('a', 1), row('b', 2)];

  it('to save space, deletes the texts of the notes that were opened longest ago, but not the text of the open note', () => {
    // Note a is the oldest but protected. Deleting the text of b leaves 204, which is still over
    // 150, and deleting that of c leaves 102.
    const plan = planCacheSweep(rows, { bodyBytes: 150, protectedKeys: new Set(['a']) });
    expect(plan).toMatchObject({ dropBodyFor: ['b', 'c'], deleteKeys: [], withinBudget: true });
  });

  it('deletes stored notes completely if deleting their texts does not free enough space', () => {
    // Deleting the text of a reduces 306 to 204, which is enough for the texts. The row limit of 0
    // then deletes all three notes, so a moves from `dropBodyFor` to `deleteKeys` and its text is
    // subtracted only once.
    const plan = planCacheSweep(rows, { bodyBytes: 250, rowBytes: 0 });
    expect(plan).toMatchObject({ dropBodyFor: [], deleteKeys: ['a', 'b', 'c'], bytes: { bodyAfter: 0, rowAfter: 0 } });
  });

  it('reports that the stored notes still take too much space if none of them can be deleted', () => {
    const protectedKeys = new Set(['a', 'b', 'c']);
    expect(planCacheSweep(rows, { bodyBytes: 0, protectedKeys })).toMatchObject({
      dropBodyFor: [],
      withinBudget: false,
    });
  });
});
