// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { HOUR_MS } from '../../../common/durations';
import { store } from '../../foundation/store/store';
import { settle } from '../../foundation/testing/settle';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import {
  artifactsReady,
  meetingDeleted,
  meetingUpserted,
  noteDraftChanged,
  noteEditorOpened,
  noteSaveSucceeded,
  sectionDraftChanged,
  sectionEditCancelled,
  sectionEditOpened,
} from '../aiNotepadSlice';
import { regenerateAll } from '../artifacts/regenerate';
import { deleteMeetingAsync } from '../list/deleteMeetingAsync';
import { selectIsNoteUnloaded, selectNoteHtml } from '../notepadSelectors';
import { currentNotesUserId } from '../notesCache/currentNotesUserId';
import { readCopy } from '../notesCache/noteCopyStore';
import { outbox } from '../outbox/outbox';
import type { NotepadOutline, OutlineBlock } from '../records/artifactRecords';
import { AiNotepadApiError } from '../service/AiNotepadApiError';
import { aiNotepadService as service } from '../service/aiNotepadService';
import { signInToNotes } from '../testing/signInToNotes';
import { aNote } from '../testRecords';
import { flushNoteOnUnload, saveNoteNow } from './saveNote';
import { flushOutlineSave, restoreOutline, scheduleOutlineSave } from './saveOutline';
import { saveSection } from './saveSection';
import { restoreSectionVersionAsync } from './sectionVersions';
import { showServerText } from './showServerText';
import { addTypedChange, newEntry, saveTypedNotes } from './startSavingNoteDrafts';

const { dispatch, getState } = store;
const notepad = () => getState().aiNotepad;
/**
 * Kinds of the changes that are still stored on this device for the user who is signed in now. An
 * empty list means that nothing is left to send.
 */
const kept = async () => (await outbox.read(currentNotesUserId(getState()) ?? '')).map(({ kind }) => kind);
/**
 * The draft of a section of note 5, or undefined when no edit of that section is open.
 */
const draftOf = (section: string) => notepad().sectionEditByKey[`5:${section}`]?.draft;

/** Mocks a server that stores an outline unchanged. */
const takeOutline = async (_token: unknown, _id: unknown, blocks: readonly object[]) => {
  // Replaces the shared variable, so the next mocked getArtifacts returns what was just saved, as
  // a real server would.
  outlineThere = { version: 1, blocks: blocks as OutlineBlock[] };
  return outlineThere;
};
/**
 * Spread into mocked artifacts as defaults. Properties that are written after the spread replace
 * these empty lists.
 */
const lists = { decisions: [], risks: [], themes: [] };
/** The outline of note 5 on the server. */
let outlineThere: NotepadOutline;

// The mock reads outlineThere when it is called, not when it is set up. A test can therefore
// change the server's outline at any moment by assigning the variable. The variable isn't reset
// between tests, so a test that depends on the outline has to set it first.
beforeEach(async () => {
  vi.spyOn(service, 'getArtifacts').mockImplementation(async () => ({
    status: 'ready',
    summary: null,
    error_message: null,
    ...lists,
    outline: outlineThere,
  }));
  // The outbox is read by user ID, so somebody has to be signed in before leftovers can be found
  // and removed.
  await signInToNotes();
  // Deletes changes that an earlier test hasn't sent. Otherwise, the next test would send them.
  await outbox.remove((await outbox.read(currentNotesUserId(getState()) ?? '')).map(({ seq }) => seq));
  // Signs in again after the cleanup, so that the test starts from a session that has not picked
  // up any of the removed changes.
  await signInToNotes();
});

it('restores unsaved text of a section at the next sign-in, but only for its author', async () => {
  // The save has to fail. Otherwise, the text would reach the server and there would be nothing to
  // restore.
  vi.spyOn(service, 'updateMeetingSection').mockRejectedValue(new AiNotepadApiError('unknown_error', 'down'));
  dispatch(sectionEditOpened({ meetingId: 5, section: 'summary', draft: 'Old' }));
  dispatch(sectionDraftChanged({ meetingId: 5, section: 'summary', draft: 'My words' }));
  await dispatch(saveSection(5, 'summary', 'My words'));
  // User 8 signs in on the same device. The draft of user 7 must stay stored but must not be shown
  // to anybody else.
  await signInToNotes(8);
  expect(draftOf('summary')).toBeUndefined();
  await signInToNotes(7);
  expect(draftOf('summary')).toBe('My words');
  dispatch(sectionEditCancelled({ meetingId: 5, section: 'summary' }));
  // The text must be deleted without a delay, because the user may close the window right after discarding it.
  await settle();
  expect(await kept()).toEqual([]);
});

// Each row holds the section, the text before the edit, the user's text, the server's text and the
// expected result. In the summary, both have added a paragraph after "Old.", and the colleague's
// comes first. In the insights, the user has removed the theme "Tents" and added the decision
// "Go", while the colleague has added "Snow" and "Stay": the removal and all three additions
// survive.
it.each([
  ['summary', 'Old.', 'Old.\n\nMine.', { summary: 'Old.\n\nTheirs.' }, 'Old.\n\nTheirs.\n\nMine.'],
  [
    'insights',
    '{"risks":["Rain"],"themes":["Tents"]}',
    { risks: ['Rain'], themes: [], decisions: ['Go'] },
    { risks: ['Rain', 'Snow'], themes: ['Tents'], decisions: ['Stay'] },
    { risks: ['Rain', 'Snow'], themes: [], decisions: ['Stay', 'Go'] },
  ],
] as const)(
  'before saving the %s, merges the user’s text with changes by others',
  async (section, base, mine, theirs, joined) => {
    // The colleague's content is spread last, so that it replaces the null summary or the empty
    // lists.
    const there = { status: 'ready', summary: null, error_message: null, ...lists, ...structuredClone(theirs) };
    vi.spyOn(service, 'getArtifacts').mockResolvedValue(there as never);
    const save = vi.spyOn(service, 'updateMeetingSection').mockResolvedValue(undefined);
    dispatch(sectionEditOpened({ meetingId: 5, section, draft: base, base }));
    await dispatch(saveSection(5, section, structuredClone(mine) as never));
    // The arguments are token, note ID, section and content, so index 3 is the text that would be
    // stored.
    expect(save.mock.lastCall?.[3]).toEqual(joined);
  },
);

it('does not save insights if some could not be parsed, because the save would delete the unparsed ones', async () => {
  // Stands for a part of the insights that the app can't turn into a list: it has neither a key
  // nor items.
  const sections = [{ key: '', label: '', items: [] }];
  vi.spyOn(service, 'getArtifacts').mockResolvedValue({ status: 'ready', ...lists, sections } as never);
  const save = vi.spyOn(service, 'updateMeetingSection').mockReset();
  dispatch(sectionEditOpened({ meetingId: 5, section: 'insights', draft: '{"a":["1"]}', base: '{"a":[]}' }));
  await dispatch(saveSection(5, 'insights', { a: ['1'] }));
  // Nothing was sent, and the draft is still open, so the user's words are not lost either.
  expect([save.mock.calls, draftOf('insights')]).toEqual([[], '{"a":["1"]}']);
});

it('saves a summary again if somebody with an older version has overwritten it', async () => {
  // Date is faked together with the timers, because the last part of this test moves the clock
  // without letting the timers run.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  let summary = 'Old.';
  const currentArtifacts = () => ({ status: 'ready', summary, error_message: null, ...lists }) as never;
  vi.spyOn(service, 'getArtifacts').mockImplementation(async () => currentArtifacts());
  const save = vi.spyOn(service, 'updateMeetingSection').mockReset();
  // Keeps the saved text in the local variable, which the mocked getArtifacts reads too. Assigning
  // this variable directly later plays the part of somebody else who writes to the server.
  save.mockImplementation(async (_token, _id, section, content) => {
    summary = String(content);
    return { section, artifacts: currentArtifacts() } as never;
  });
  dispatch(sectionEditOpened({ meetingId: 5, section: 'summary', draft: 'Old.', base: 'Old.' }));
  await dispatch(saveSection(5, 'summary', 'Old.\n\nMine.'));
  // The colleague's version still starts from "Old." and lacks "Mine.", so it has overwritten the
  // save above. The app has to notice this by itself, since the user does nothing more.
  summary = 'Old.\n\nTheirs.';
  await vi.advanceTimersByTimeAsync(3500);
  expect(summary).toBe('Old.\n\nTheirs.\n\nMine.');
  // By now, the app has checked that the server has the text. If the text disappears later, somebody has deleted it on
  // purpose, so it isn't saved again.
  await vi.advanceTimersByTimeAsync(3500);
  summary = 'Old.';
  await vi.advanceTimersByTimeAsync(9000);
  // Two saves: the user's own and the one repetition. The text that was deleted afterwards has not
  // caused a third.
  expect([summary, save.mock.calls.length]).toEqual(['Old.', 2]);
  // The computer sleeps right after a save, and the user deletes the text on another device.
  dispatch(sectionEditOpened({ meetingId: 5, section: 'summary', draft: 'Old.', base: 'Old.' }));
  await dispatch(saveSection(5, 'summary', 'Old.\n\nMine.'));
  summary = 'Old.';
  // Moves the clock by an hour without running the timers that are due, as when a computer sleeps.
  // The check after the save then runs much later than planned.
  vi.setSystemTime(Date.now() + HOUR_MS);
  await vi.advanceTimersByTimeAsync(9000);
  // The third call is the save above. After such a long pause, missing text counts as deleted and
  // not as overwritten, so no fourth call follows.
  expect([summary, save.mock.calls.length]).toEqual(['Old.', 3]);
  vi.useRealTimers();
});

// The negative value puts the last save one hour into the future, which happens when the clock of
// the computer has been changed since.
it.each([
  ['sends', 1000],
  ['does not send', -3_600_000],
])('the app %s typed text when the page closes, if the clock says that the last save was %i ms ago', (how, ago) => {
  const send = vi.spyOn(service, 'saveMeetingNotesOnUnload').mockReset().mockReturnValue(true);
  // For example, 1000 gives a time one second ago, and -3,600,000 gives a time one hour ahead.
  const savedAt = new Date(Date.now() - ago).toISOString();
  dispatch(meetingUpserted(aNote(6)));
  dispatch(noteEditorOpened({ meetingId: 6, notes: '<p>a</p>' }));
  dispatch(noteSaveSucceeded({ meetingId: 6, notes: '<p>a</p>', savedAt }));
  // Makes the editor's text differ from the saved one. Without a change there would be nothing to
  // send in either case.
  dispatch(noteDraftChanged({ meetingId: 6, draft: '<p>ab</p>' }));
  expect([dispatch(flushNoteOnUnload(6)), send.mock.calls.length]).toEqual(how === 'sends' ? [true, 1] : [false, 0]);
});

it('shows the unsent text of a note at the next sign-in, before the server has responded', async () => {
  // Every read fails, also after the next sign-in. What is shown then can only come from this
  // device.
  vi.spyOn(service, 'getMeeting').mockRejectedValue(new AiNotepadApiError('unknown_error', 'down', { status: 503 }));
  dispatch(meetingUpserted(aNote(5, { notes_html: '<p>Plan</p>', title: 'Renamed', has_ai_lifecycle: false })));
  dispatch(noteEditorOpened({ meetingId: 5, notes: '<p>Plan</p>' }));
  dispatch(noteDraftChanged({ meetingId: 5, draft: '<p>Plan B</p>' }));
  // Tries to save and fails, which leaves the text stored on the device.
  await dispatch(saveNoteNow(5));
  await signInToNotes(8);
  // The other user must not even find the note in the list.
  expect(notepad().meetings.byId.get(5)).toBeUndefined();
  await signInToNotes(7);
  expect(notepad().meetings.byId.get(5)?.title).toBe('Renamed');
  // The server's list contains notes without their text. The unsent text is still shown.
  dispatch(meetingUpserted(aNote(5, { notes_html: null, title: 'Plan', has_ai_lifecycle: false })));
  // The list entry has null as its text and an older title, yet the note counts as loaded, because
  // its unsent text is enough to show it.
  expect([selectNoteHtml(getState(), 5), selectIsNoteUnloaded(getState(), 5)]).toEqual(['<p>Plan B</p>', false]);
});

it('after the page is reloaded, shows and sends an outline that was still unsent', async () => {
  const block = (text: string): OutlineBlock => ({ id: 'a', kind: 'heading', text, source: 'ai', anchors: [] });
  const outlineOf = (text: string) => ({ version: 1, blocks: [block(text)] });
  outlineThere = outlineOf('Old');
  // Plays a response of the server that still contains the old outline. It is used before the edit
  // and again after the reload.
  const read = () =>
    dispatch(
      artifactsReady({ meetingId: 5, summary: null, decisions: [], risks: [], themes: [], outline: outlineOf('Old') }),
    );
  dispatch(meetingUpserted(aNote(5)));
  read();
  const save = vi.spyOn(service, 'updateMeetingOutline').mockImplementation(async () => {
    outlineThere = outlineOf('My words');
    return outlineThere;
  });
  dispatch(scheduleOutlineSave(5, [block('My words')]));
  // The change has to be stored before the reload below. Signing in earlier would test an edit
  // that never reached the device.
  await vi.waitFor(async () => expect(await kept()).toEqual(['outline_save']));
  await signInToNotes(7);
  read();
  const shown = () => notepad().artifactsByMeeting[5]?.outline?.blocks[0]?.text;
  // The response that was just read says "Old", but the unsent text takes precedence over it.
  expect(shown()).toBe('My words');
  await vi.waitFor(() => expect(notepad().outlineEditByMeeting[5]?.status).toBe('saved'));
  // The block is sent with the text from which the user started, so that the user's change can be
  // told from changes by others.
  expect(save.mock.lastCall?.[2]).toMatchObject([{ id: 'a', text: 'My words', base_text: 'Old' }]);
  // The outline is deleted from this device once the app has found it on the server.
  await vi.waitFor(async () => expect(await kept()).toEqual([]));
  expect(shown()).toBe('My words');
});

it('after a start without a connection, an AI note shows what the user has written in it', async () => {
  const block = (text: string): OutlineBlock => ({ id: 'a', kind: 'bullet', text, source: 'ai', anchors: [] });
  outlineThere = { version: 1, blocks: [block('Old')] };
  dispatch(meetingUpserted(aNote(5)));
  dispatch(artifactsReady({ meetingId: 5, summary: null, ...lists, outline: outlineThere }));
  vi.spyOn(service, 'updateMeetingOutline').mockReset().mockImplementation(takeOutline);
  dispatch(scheduleOutlineSave(5, [block('My words')]));
  await dispatch(flushOutlineSave(5));
  await vi.waitFor(async () => {
    // The copy is what the app can show without a connection. It is stored under the note's ID as
    // a string.
    const copy = await readCopy(currentNotesUserId(getState()) ?? '', '5');
    // The copy is written some time after the save, so this waits longer than the default of one
    // second.
    expect(copy?.artifacts?.outline?.blocks[0]?.text).toBe('My words');
  }, 10_000);
});

it('sends the last words that the user types in an AI note in its own window, however often they close this window', async () => {
  const blocksOf = (text: string): OutlineBlock[] => [{ id: 'a', kind: 'bullet', text, source: 'ai', anchors: [] }];
  outlineThere = { version: 1, blocks: blocksOf('Old') };
  dispatch(meetingUpserted(aNote(5)));
  dispatch(artifactsReady({ meetingId: 5, summary: null, ...lists, outline: outlineThere }));
  vi.spyOn(service, 'updateMeetingOutline').mockReset().mockImplementation(takeOutline);
  const userId = currentNotesUserId(getState()) ?? '';
  // Each round plays one window that was closed before its text was sent. It starts from the
  // server's outline and adds its number: "Old" becomes "Old 1", then "Old 1 2", and so on. If a
  // single round is dropped or merged wrongly, its number is missing at the end.
  for (let time = 1; time < 10; time++) {
    const confirmed = outlineThere.blocks;
    const payload = { blocks: blocksOf(`${confirmed[0]?.text} ${time}`), confirmed, known: [] };
    // Puts the change into the outbox directly, as a closed window leaves it, instead of
    // scheduling a save in this window.
    const entry = await outbox.add({ ...newEntry(userId, 5), kind: 'outline_save', payload });
    if (entry) dispatch(restoreOutline(entry, payload));
    // Has to finish before the next round, which takes the saved outline as its confirmed text.
    await dispatch(flushOutlineSave(5));
  }
  expect(outlineThere.blocks[0]?.text).toBe('Old 1 2 3 4 5 6 7 8 9');
});

it('keeps what the user has written in an outline on another device while this computer slept in the middle of a save', async () => {
  // Only the clock is faked. Timers go on running, so the save proceeds normally while the time
  // jumps.
  vi.useFakeTimers({ toFake: ['Date'] });
  // Runs even if an expectation fails, so that a faked clock can't leak into the next test.
  onTestFinished(() => void vi.useRealTimers());
  const block = (id: string, text = id): OutlineBlock => ({ id, kind: 'bullet', text, source: 'ai', anchors: [] });
  const old = { version: 1, blocks: [block('a'), block('b')] };
  dispatch(meetingUpserted(aNote(5)));
  dispatch(artifactsReady({ meetingId: 5, summary: null, ...lists, outline: old }));
  // Applies to the first read only. While it is under way, an hour passes and the phone changes
  // block b, but the answer still holds the outline from before the sleep. Later reads use the
  // mock from beforeEach and see the phone's text.
  vi.spyOn(service, 'getArtifacts').mockImplementationOnce(async () => {
    vi.setSystemTime(Date.now() + HOUR_MS);
    outlineThere = { version: 1, blocks: [block('a'), block('b', 'b phone')] };
    return { status: 'ready', summary: null, error_message: null, ...lists, outline: old };
  });
  vi.spyOn(service, 'updateMeetingOutline').mockReset().mockImplementation(takeOutline);
  dispatch(scheduleOutlineSave(5, [block('a', 'a desk'), block('b')]));
  await dispatch(flushOutlineSave(5));
  // The user changed only block a here. If the outdated answer were taken as the server's current
  // state, the save would set "b phone" back to "b".
  expect(outlineThere.blocks).toMatchObject([{ text: 'a desk' }, { text: 'b phone' }]);
});

it('a line of an outline that the user deletes on another device does not return when the app is opened again hours later', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const block = (id: string): OutlineBlock => ({ id, kind: 'bullet', text: id, source: 'user', anchors: [] });
  const old = { version: 1, blocks: [block('a')] };
  outlineThere = old;
  dispatch(meetingUpserted(aNote(5)));
  dispatch(artifactsReady({ meetingId: 5, summary: null, ...lists, outline: old }));
  vi.spyOn(service, 'updateMeetingOutline').mockReset().mockImplementation(takeOutline);
  dispatch(scheduleOutlineSave(5, [block('a'), block('b')]));
  await dispatch(flushOutlineSave(5));
  // The server has both lines, but the change stays on the device until the app has seen that the
  // save lasts. This leftover entry is what could bring the line back later.
  expect([outlineThere.blocks.length, await kept()]).toEqual([2, ['outline_save']]);
  // Plays the deletion on the other device: the server is back at the single line a.
  outlineThere = old;
  vi.setSystemTime(Date.now() + HOUR_MS);
  await signInToNotes();
  // Waits until the app has dealt with the leftover entry. Checking the outline earlier could pass
  // before the line had a chance to return.
  await vi.waitFor(async () => expect(await kept()).toEqual([]));
  expect(outlineThere.blocks).toEqual(old.blocks);
});

it('after the user has restored an earlier version of an outline, the newer text does not come back, even after a restart', async () => {
  const block = (text: string): OutlineBlock => ({ id: 'a', kind: 'bullet', text, source: 'user', anchors: [] });
  const old = { version: 1, blocks: [block('Old')] };
  outlineThere = old;
  dispatch(meetingUpserted(aNote(5)));
  dispatch(artifactsReady({ meetingId: 5, summary: null, ...lists, outline: old }));
  const down = new AiNotepadApiError('', '', { status: 503 });
  const save = vi.spyOn(service, 'updateMeetingOutline').mockReset().mockImplementation(takeOutline);
  // The first two attempts to save fail, and the third one reaches takeOutline.
  save.mockRejectedValueOnce(down).mockRejectedValueOnce(down);
  const restore = vi.spyOn(service, 'restoreSectionVersion').mockImplementation(async () => {
    outlineThere = old;
    return { section: 'outline', artifacts: { status: 'ready', summary: null, ...lists, outline: old } } as never;
  });
  dispatch(scheduleOutlineSave(5, [block('My words')]));
  // The pending outline can't be saved, so the thunk stops before it asks the server. It handles
  // this failure itself, which is why the await doesn't throw.
  await dispatch(restoreSectionVersionAsync(5, 'outline', 1));
  // The newer text must be in the version history first. Otherwise, it would be lost.
  expect(restore).not.toHaveBeenCalled();
  await dispatch(restoreSectionVersionAsync(5, 'outline', 1));
  // Three saves, of which the last one succeeded, and only then one restore.
  expect([save.mock.calls.length, restore.mock.calls.length]).toEqual([3, 1]);
  await signInToNotes();
  await dispatch(flushOutlineSave(5));
  // After the restart there is still no fourth save, and the device holds nothing that could undo
  // the restore.
  expect([save.mock.calls.length, await kept()]).toEqual([3, []]);
});

// Three situations, each with and without a reload, make six tests. Before the edit the outline
// has the lines a and b. "mine" is what the user leaves, "there" is what the AI writes, and "left"
// is the expected result. In the first one, "mine" returns after b, the line that it followed, and
// before "theirs". The other two record that a deletion yields to the AI's new outline, while
// added text does not.
it.each(
  [
    {
      what: 'text that a colleague has overwritten comes back',
      mine: ['a', 'b', 'mine'],
      there: ['a', 'b', 'theirs'],
      left: ['a', 'b', 'mine', 'theirs'],
    },
    {
      what: 'a line that the user had deleted may come back',
      mine: ['a', 'mine'],
      there: ['a', 'b', 'mine'],
      left: ['a', 'b', 'mine'],
    },
    { what: 'an outline that the user had emptied gets text again', mine: [], there: ['a', 'b'], left: ['a', 'b'] },
  ].flatMap((each) => [false, true].map((isRestarted) => ({ ...each, isRestarted }))),
)(
  'when the AI rewrites the outline, $what (page reloaded: $isRestarted)',
  async ({ mine, there, left, isRestarted }) => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const outline = (ids: string[]): NotepadOutline => ({
      version: 1,
      blocks: ids.map((id) => ({ id, kind: 'bullet', text: id, source: 'ai', anchors: [] })),
    });
    outlineThere = outline(['a', 'b']);
    dispatch(meetingUpserted(aNote(5)));
    dispatch(artifactsReady({ meetingId: 5, summary: null, ...lists, outline: outlineThere }));
    vi.spyOn(service, 'updateMeetingOutline').mockReset().mockImplementation(takeOutline);
    // The AI replaces the whole outline on the server and doesn't look at what the user has
    // written.
    vi.spyOn(service, 'regenerate').mockImplementation(async () => {
      outlineThere = outline(there);
      return undefined;
    });
    // The edit is only scheduled here, so it is still on its way when the regeneration starts.
    dispatch(scheduleOutlineSave(5, outline(mine).blocks));
    await dispatch(regenerateAll(5));
    if (isRestarted) {
      await signInToNotes();
      dispatch(artifactsReady({ meetingId: 5, summary: null, ...lists, outline: outlineThere }));
    }
    // Leaves time for the save and for the later checks that find the user's text missing.
    await vi.advanceTimersByTimeAsync(20_000);
    const texts = (blocks: readonly OutlineBlock[] = []) => blocks.map(({ text }) => text);
    expect(texts(outlineThere.blocks)).toEqual(left);
    // The screen has to agree with the server. Otherwise, the next edit would start from lines
    // that the server doesn't have.
    expect(texts(notepad().artifactsByMeeting[5]?.outline?.blocks)).toEqual(left);
    vi.useRealTimers();
  },
);

it('deleting a note also deletes unsent changes to its outline', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const block = (text: string): OutlineBlock => ({ id: 'a', kind: 'bullet', text, source: 'user', anchors: [] });
  dispatch(meetingUpserted(aNote(5)));
  dispatch(artifactsReady({ meetingId: 5, summary: null, ...lists, outline: { version: 1, blocks: [block('Old')] } }));
  // The outline can't be read from the server, so the change stays unsent on the device.
  const read = vi.spyOn(service, 'getArtifacts').mockRejectedValue(new AiNotepadApiError('unknown_error', 'down'));
  dispatch(scheduleOutlineSave(5, [block('My words')]));
  await vi.advanceTimersByTimeAsync(1500);
  // Without a connection the deletion can't be sent and is stored as well, next to the outline.
  dispatch(navigationSliceActions.setOnlineStatus(false));
  await dispatch(deleteMeetingAsync(5));
  read.mockRejectedValue(new AiNotepadApiError('not_found', 'gone', { status: 404 }));
  await vi.advanceTimersByTimeAsync(30_000);
  // Only the deletion is left. An outline entry that survived could later be taken for rejected
  // text and turn up as a new note.
  expect(await kept()).toEqual(['delete']);
  vi.useRealTimers();
});

it.each(['at once', 'when the page is reloaded', 'after the user was removed from the note'])(
  'if the server rejects changes to an outline, saves them as a separate note, %s',
  async (when) => {
    const heading = (text: string): OutlineBlock => ({
      id: 'h',
      kind: 'heading',
      text: 'Plan',
      source: 'ai',
      anchors: [],
      children: [{ id: 'b', kind: 'bullet', text, source: 'ai', anchors: [] }],
    });
    dispatch(meetingUpserted(aNote(5, { title: 'Budget' })));
    const outline = { version: 1, blocks: [heading('Old')] };
    outlineThere = outline;
    dispatch(artifactsReady({ meetingId: 5, summary: null, decisions: [], risks: [], themes: [], outline }));
    // The server refuses this user for good, unlike a failure with status 503, after which the
    // same request is tried again.
    const refusal = new AiNotepadApiError('forbidden', 'no', { status: 403 });
    vi.spyOn(service, 'updateMeetingOutline').mockRejectedValue(refusal);
    const create = vi.spyOn(service, 'createQuickNote').mockClear().mockResolvedValue(aNote(6));
    vi.spyOn(service, 'getMeeting').mockResolvedValue(aNote(6));
    const save = vi.spyOn(service, 'updateMeetingNotes').mockClear().mockResolvedValue(undefined);
    dispatch(scheduleOutlineSave(5, [heading('My words')]));
    // Removes the note from the store before the refusal arrives, so the title has to come from
    // the stored change.
    if (when.startsWith('after')) dispatch(meetingDeleted(5));
    if (when === 'when the page is reloaded') {
      await vi.waitFor(async () => expect(await kept()).toEqual(['outline_save']));
      await signInToNotes(7);
    }
    // The copy goes to the new note 6. It holds only the changed bullet, because the heading
    // "Plan" is the same as before. The token is cut off from the arguments.
    await vi.waitFor(() => expect(save.mock.lastCall?.slice(1)).toEqual([6, '<p>My words</p>']));
    expect(create.mock.lastCall?.[1]).toMatchObject({ title: 'Budget (offline copy)' });
    // Only the session that received the refusal, and still had the note, marks it as not
    // editable.
    expect(notepad().meetings.byId.get(5)?.can_edit).toBe(when === 'at once' ? false : undefined);
    // Handling the refusal must not put the removed note back into the list.
    if (when.startsWith('after')) expect(notepad().meetings.byId.get(5)).toBeUndefined();
  },
);

it('when the rest of a first line is saved after the user has opened another note, the list shows the whole title', () => {
  dispatch(meetingUpserted(aNote(5, { title: 'Two sto', notes_html: '<h1>Two sto</h1>' })));
  const text = '<h1>Two stoves</h1>';
  // No editor is open for the note, so showServerText updates the list entry itself. The title
  // "Two sto" came from the unfinished heading and has to follow it.
  dispatch(showServerText(5, { text, submitted: text, isJoined: false }));
  expect(notepad().meetings.byId.get(5)?.title).toBe('Two stoves');
});

it('if a note is deleted while the user is typing in it, the typed text becomes a new note', async () => {
  vi.spyOn(service, 'getMeeting').mockRejectedValueOnce(new AiNotepadApiError('not_found', 'gone', { status: 404 }));
  const create = vi.spyOn(service, 'createQuickNote').mockClear().mockResolvedValue(aNote(6));
  dispatch(meetingUpserted(aNote(5, { title: 'Budget', notes_html: '<p>a</p>' })));
  dispatch(noteEditorOpened({ meetingId: 5, notes: '<p>a</p>' }));
  dispatch(noteDraftChanged({ meetingId: 5, draft: '<p>a b</p>' }));
  // Comes before the half second after which typed text is stored. The title "Budget" is no longer
  // in the store then, only in the titles that were remembered when the draft changed.
  dispatch(meetingDeleted(5));
  await dispatch(saveNoteNow(5));
  await vi.waitFor(() => expect(create.mock.lastCall?.[1]).toMatchObject({ title: 'Budget (offline copy)' }));
});

it('keeps an unsent outline on the device while the company has disabled the notepad', async () => {
  const block = (text: string): OutlineBlock => ({ id: 'a', kind: 'bullet', text, source: 'ai', anchors: [] });
  const outline = { version: 1, blocks: [block('Old')] };
  outlineThere = outline;
  dispatch(meetingUpserted(aNote(5)));
  dispatch(artifactsReady({ meetingId: 5, summary: null, decisions: [], risks: [], themes: [], outline }));
  // The status is 403 as for a refused user, but the code says that the notepad is switched off.
  // The app has to go by the code, or it would turn the outline into a separate note.
  const off = new AiNotepadApiError('app_not_enabled', 'off', { status: 403 });
  vi.spyOn(service, 'updateMeetingOutline').mockReset().mockRejectedValueOnce(off).mockImplementation(takeOutline);
  dispatch(scheduleOutlineSave(5, [block('My words')]));
  await vi.waitFor(() => expect(notepad().outlineEditByMeeting[5]?.error).toBeTruthy(), 3000);
  expect(notepad().artifactsByMeeting[5]?.outline?.blocks).toMatchObject([{ text: 'My words' }]);
  // The change is still stored, and the note isn't marked as read-only, since the user's rights
  // haven't changed.
  expect([await kept(), notepad().meetings.byId.get(5)?.can_edit]).toEqual([['outline_save'], undefined]);
  // The mocked server accepts this second attempt, as if the notepad had been enabled again.
  await dispatch(flushOutlineSave(5));
  await vi.waitFor(async () => expect(await kept()).toEqual([]));
});

it('sends an unsaved outline again after an outage of the server, even if the user types nothing more', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const block = (text: string): OutlineBlock => ({ id: 'a', kind: 'heading', text, source: 'ai', anchors: [] });
  const outline = { version: 1, blocks: [block('Old')] };
  outlineThere = outline;
  dispatch(meetingUpserted(aNote(5)));
  dispatch(artifactsReady({ meetingId: 5, summary: null, decisions: [], risks: [], themes: [], outline }));
  const down = new AiNotepadApiError('unknown_error', 'down', { status: 503 });
  const save = vi.spyOn(service, 'updateMeetingOutline').mockRejectedValueOnce(down).mockImplementation(takeOutline);
  dispatch(scheduleOutlineSave(5, [block('My words')]));
  // One second is enough for the first attempt, which fails. The next step has no user action, so
  // a second call can only come from the app's own retry.
  await vi.advanceTimersByTimeAsync(1000);
  expect(save).toHaveBeenCalledOnce();
  await vi.advanceTimersByTimeAsync(30_000);
  expect(save).toHaveBeenCalledTimes(2);
  vi.useRealTimers();
  await vi.waitFor(async () => expect(await kept()).toEqual([]));
});

it('sends text directly to the server if the device cannot store it', async () => {
  // null means that no entry was stored, for example because storage is full or blocked.
  vi.spyOn(outbox, 'add').mockResolvedValue(null);
  const read = vi.spyOn(service, 'getMeeting').mockResolvedValue(aNote(5, { notes_html: '<p>a</p>' }));
  const save = vi.spyOn(service, 'updateMeetingNotes').mockResolvedValue(undefined);
  dispatch(noteEditorOpened({ meetingId: 5, notes: '<p>a</p>' }));
  dispatch(noteDraftChanged({ meetingId: 5, draft: '<p>b</p>' }));
  expect(await dispatch(saveNoteNow(5))).toBe(true);
  expect(save.mock.lastCall?.[2]).toBe('<p>b</p>');
  // The server now has the text of the first save, so the next change is compared with "b" and not
  // with "a".
  read.mockResolvedValue(aNote(5, { notes_html: '<p>b</p>' }));
  save.mockRejectedValue(new AiNotepadApiError('unknown_error', 'down'));
  dispatch(noteDraftChanged({ meetingId: 5, draft: '<p>c</p>' }));
  expect(await dispatch(saveNoteNow(5))).toBe(false);
  // The editor is the only place that still holds this text, so it has to keep the draft and its
  // unsaved mark.
  expect(notepad().noteEditorByMeeting['5']).toMatchObject({ status: 'failed', draft: '<p>c</p>', dirty: true });
  // Text that couldn't be sent is sent together with the next change.
  save.mockResolvedValue(undefined);
  dispatch(noteDraftChanged({ meetingId: 5, draft: '<p>c d</p>' }));
  expect(await dispatch(saveNoteNow(5))).toBe(true);
  expect(save.mock.lastCall?.[2]).toBe('<p>c d</p>');
});

it('if the disk becomes full while the user is typing, still sends all typed text', async () => {
  vi.spyOn(service, 'getMeeting').mockResolvedValue(aNote(5, { notes_html: '<p>a</p>' }));
  const save = vi.spyOn(service, 'updateMeetingNotes').mockResolvedValue(undefined);
  dispatch(noteEditorOpened({ meetingId: 5, notes: '<p>a</p>' }));
  dispatch(noteDraftChanged({ meetingId: 5, draft: '<p>a short</p>' }));
  // Stores the short text while the disk still has room, so that an entry exists when storage
  // starts to fail.
  dispatch(saveTypedNotes());
  await vi.waitFor(async () => expect(await kept()).toEqual(['note_save']));
  // From here on, neither updating the stored entry nor adding another one works. The disk keeps
  // "a short", while the longer text exists only in memory and is the one that must be sent.
  vi.spyOn(outbox, 'put').mockResolvedValue(false);
  vi.spyOn(outbox, 'add').mockResolvedValue(null);
  dispatch(noteDraftChanged({ meetingId: 5, draft: '<p>a short and a long</p>' }));
  expect(await dispatch(saveNoteNow(5))).toBe(true);
  expect(save.mock.lastCall?.[2]).toBe('<p>a short and a long</p>');
});

it.each([
  ['the user deletes what a colleague has added', '<p>a theirs</p>', '<p>a</p>', '<p>a</p>'],
  [
    'the editor does not show a colleague’s text yet, because the user is composing a word',
    '<p>a</p>',
    '<p>a mine</p>',
    '<p>a theirs mine</p>',
  ],
])('merges typed text with changes by others: %s', (_name, base, html, draft) => {
  // Opens the note and then delivers the colleague's text, so the draft is "a theirs" before the
  // user's change is added.
  for (const notes of ['<p>a</p>', '<p>a theirs</p>']) dispatch(noteEditorOpened({ meetingId: 5, notes }));
  // In the first case the change runs from "a theirs" to "a", so the addition is removed. In the
  // second it runs from "a" to "a mine", and only " mine" is added to the draft.
  dispatch(addTypedChange(5, base, html));
  expect(notepad().noteEditorByMeeting['5']).toMatchObject({ draft });
});

it('does not bring back a colleague’s line if the user had corrected a typing error when that line appeared', async () => {
  dispatch(noteEditorOpened({ meetingId: 5, notes: '<p>a</p>' }));
  dispatch(noteDraftChanged({ meetingId: 5, draft: '<p>ax</p>' }));
  // Called half a second after the typing error.
  dispatch(saveTypedNotes());
  // The draft is the same as the base again, but the stored entry from the typing error still
  // exists.
  dispatch(noteDraftChanged({ meetingId: 5, draft: '<p>a</p>' }));
  const withTheirs = '<p>a</p><p>Theirs</p>';
  // Moves both base and text of that entry to the version with the colleague's line. If the base
  // stayed "a", the line "Theirs" would look like something that the user had added.
  dispatch(noteEditorOpened({ meetingId: 5, notes: withTheirs }));
  dispatch(noteDraftChanged({ meetingId: 5, draft: '<p>a mine</p><p>Theirs</p>' }));
  // Meanwhile, the colleague has corrected the line.
  vi.spyOn(service, 'getMeeting').mockResolvedValue(aNote(5, { notes_html: '<p>a</p><p>Other words</p>' }));
  const save = vi.spyOn(service, 'updateMeetingNotes').mockReset().mockResolvedValue(undefined);
  await dispatch(saveNoteNow(5));
  // The user's change is only " mine". The line "Theirs" is unchanged from the base, so the
  // colleague's correction wins and the old line isn't added next to it.
  expect(save.mock.lastCall?.[2]).toBe('<p>a mine</p><p>Other words</p>');
});
