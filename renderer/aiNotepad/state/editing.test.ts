/*
 * Runs sequences of actions through the slice and checks how unsaved changes to notes, outlines
 * and summaries survive what arrives from the server. The tests give notepadAfter a list of
 * actions and, where they continue an earlier situation, the state to go on from, so one state can
 * be the start of several branches. The order of the actions matters: typing, sending, loading and
 * the response to a save are interleaved as the title of the test describes. All tests use meeting
 * 5, and helpers build outlines whose block ids depend only on the position.
 */
import { expect, test } from 'vitest';
import { nextRequestNumber } from '../../foundation/session/ChangeLog';
import * as slice from '../aiNotepadSlice';
import type { NotepadArtifacts, NotepadOutline, OutlineBlock } from '../records/artifactRecords';
import { aNote, notepadAfter } from '../testRecords';
import type { AiNotepadState } from './aiNotepadState';
import { isOutlineLocallyEdited } from './outlineEdit';

const editorOf = (state: AiNotepadState) => state.noteEditorByMeeting[5];
/**
 * `submitted` is the text that was sent and `notes` the text that the save resulted in. They
 * differ only where a test passes both.
 */
const save = (notes: string, submitted = notes) =>
  slice.noteSaveSucceeded({ meetingId: 5, notes, submitted, savedAt: '2026-01-01T00:00:00Z' });

test('opening a note again keeps unsaved text', () => {
  const typed = notepadAfter([
    slice.noteEditorOpened({ meetingId: 5, notes: '<p>a</p>' }),
    slice.noteDraftChanged({ meetingId: 5, draft: '<p>ab</p>' }),
    slice.noteEditorOpened({ meetingId: 5, notes: '<p>theirs</p>' }),
  ]);
  // The second opening brings '<p>theirs</p>', but the draft has unsaved text and therefore stays.
  expect(editorOf(typed)).toMatchObject({ draft: '<p>ab</p>', dirty: true });
  const typedOn = notepadAfter(
    [slice.noteDraftChanged({ meetingId: 5, draft: '<p>abc</p>' }), save('<p>ab</p>')],
    typed,
  );
  // The save confirms 'ab' while the draft is already 'abc', so the editor must not show "saved"
  // and stays dirty.
  expect(editorOf(typedOn)).toMatchObject({ status: 'idle', dirty: true });
  // The save resulted in 'ABC', which differs from the draft 'abc'. It still counts as saved
  // because the submitted text is what the user has typed.
  expect(editorOf(notepadAfter([save('<p>ABC</p>', '<p>abc</p>')], typedOn))).toMatchObject({
    status: 'saved',
    dirty: false,
  });
});

test('the user can undo a change that is still waiting to be sent', () => {
  const takenBack = notepadAfter([
    slice.meetingUpserted(aNote(5, { notes_html: 'a' })),
    slice.noteEditorOpened({ meetingId: 5, notes: 'a' }),
    slice.noteDraftChanged({ meetingId: 5, draft: 'ab' }),
    slice.noteSaveQueued({ meetingId: 5 }),
    slice.noteDraftChanged({ meetingId: 5, draft: 'a' }),
    slice.noteEditorOpened({ meetingId: 5, notes: 'ab' }),
  ]);
  // The draft is back to the original 'a', but 'ab' is already queued. The editor has to stay
  // dirty, or the undo would be lost and 'ab' would remain the note's text.
  expect(editorOf(takenBack)).toMatchObject({ draft: 'a', dirty: true });
});

test('when saving a note has failed, its text still counts as unsaved, and the error disappears when the user types', () => {
  const failed = notepadAfter([
    slice.noteEditorOpened({ meetingId: 5, notes: 'a' }),
    slice.noteDraftChanged({ meetingId: 5, draft: 'ab' }),
    slice.noteSaveStarted({ meetingId: 5 }),
    slice.noteSaveFailed({ meetingId: 5, error: 'offline', revertTo: 'a' }),
  ]);
  // `revertTo` is 'a', yet the draft keeps 'ab', so that a failed save doesn't cost the user any
  // text.
  expect(editorOf(failed)).toMatchObject({ status: 'failed', error: 'offline', dirty: true, draft: 'ab' });
  expect(editorOf(notepadAfter([slice.noteDraftChanged({ meetingId: 5, draft: 'abc' })], failed))?.status).toBe('idle');
});

test.each([
  ['Old', 'New', 'body'],
  ['Untitled note', 'New', 'body'],
  ['Renamed', 'Renamed', 'New body'],
])('the list of notes shows unsent changes at once, for a note titled %s', (before, title, excerpt) => {
  // The first line of the known text is 'Old'. The title 'Old' therefore follows the new first
  // line, as does the placeholder 'Untitled note', and the excerpt starts after that line.
  // 'Renamed' was chosen separately, so it stays, and the excerpt is then 'New body' with the
  // heading included.
  const known = { title: before, notes_html: '<h1>Old</h1>', updated_at: '2020-01-01T00:00:00Z' };
  const { meetings } = notepadAfter([
    slice.meetingUpserted(aNote(5, known)),
    slice.noteDraftChanged({ meetingId: 5, draft: '<h1>New</h1><p>body</p>' }),
    slice.noteSaveQueued({ meetingId: 5 }),
  ]);
  expect(meetings.byId.get(5)).toMatchObject({ title, excerpt, notes_html: '<h1>New</h1><p>body</p>' });
  // The new time comes from the clock, so the test can only check that it is well after the known
  // time in 2020.
  expect(Date.parse(meetings.byId.get(5)?.updated_at ?? '')).toBeGreaterThan(Date.parse('2025-01-01'));
});

test('a title that was taken from the first line changes together with that line', () => {
  // Hides the helper of the same name above and leaves out `submitted`, because no draft is open
  // in this test.
  const save = (notes: string) => slice.noteSaveSucceeded({ meetingId: 5, notes, savedAt: '2026-01-01T00:00:00Z' });
  const titleOf = (title: string) =>
    notepadAfter([
      slice.meetingUpserted(aNote(5, { title, notes_html: '<p>Kite</p>' })),
      save('<p>Kite surfing</p>'),
    ]).meetings.byId.get(5)?.title;
  // The old first line is 'Kite'. A title equal to it, the placeholder and an empty title change
  // to 'Kite surfing', while 'Holidays' differs from the line and stays.
  expect(['Kite', 'Holidays', 'Untitled note', ''].map(titleOf)).toEqual([
    'Kite surfing',
    'Holidays',
    'Kite surfing',
    'Kite surfing',
  ]);
});

test('a meeting gets the title from the AI even if the user is typing in its note when the title arrives', () => {
  // The title from the AI arrives between two saves. The second save changes the first line from
  // 'Too expensive' to 'Too expensive?', which must not put the line back in place of the pushed
  // title.
  const { meetings } = notepadAfter([
    slice.meetingUpserted(aNote(5, { title: '', has_ai_lifecycle: true })),
    slice.noteSaveSucceeded({ meetingId: 5, notes: '<p>Too expensive</p>', savedAt: null }),
    slice.noteDraftChanged({ meetingId: 5, draft: '<p>Too expensive?</p>' }),
    slice.meetingPushed({ meeting: { id: 5, title: 'Offer for the hall' } }),
    slice.noteSaveSucceeded({ meetingId: 5, notes: '<p>Too expensive?</p>', savedAt: null }),
  ]);
  expect(meetings.byId.get(5)?.title).toBe('Offer for the hall');
});

const block = (id: string, text: string): OutlineBlock => ({ id, text, kind: 'bullet', source: 'ai', anchors: [] });
/**
 * The ids are b0, b1 and so on, so blocks at the same position in two outlines are versions of the
 * same block. A merge then sees a changed line and not a removed and an added one.
 */
const outline = (...texts: string[]): NotepadOutline => ({
  version: 1,
  blocks: texts.map((text, at) => block(`b${at}`, text)),
});
const written = { summary: null, decisions: [], risks: [], themes: [] };
const ready = (shown: NotepadOutline | null) => slice.artifactsReady({ meetingId: 5, ...written, outline: shown });
const textsOf = (state: AiNotepadState) => state.artifactsByMeeting[5]?.outline?.blocks.map(({ text }) => text);

test("merges the server's outline with the one that the user is editing", () => {
  const edited = notepadAfter([
    ready(outline('a', 'b')),
    slice.outlineEdited({ meetingId: 5, blocks: outline('mine', 'b').blocks }),
  ]);
  const merged = notepadAfter([ready(outline('c', 'd', 'new'))], edited);
  // The user changed b0, so 'mine' wins over 'c'. They left b1 alone, so it takes the server's
  // 'd', and b2 is new and is added.
  expect(textsOf(merged)).toEqual(['mine', 'd', 'new']);

  const sent = { blocks: outline('mine', 'd', 'new').blocks, at: 1 };
  const savedMeanwhile = notepadAfter(
    [
      slice.outlineSaveStarted({ meetingId: 5 }),
      slice.outlineSent({ meetingId: 5, ...sent }),
      slice.outlineEdited({ meetingId: 5, blocks: outline('mine too', 'd', 'new').blocks }),
      slice.outlineSaveSucceeded({ meetingId: 5, outline: outline('mine', 'B'), current: false, sent }),
    ],
    merged,
  );
  // Since the request was sent, the user has changed only b0, so 'mine too' stays. For the other
  // blocks the response counts: b1 becomes 'B' and b2 disappears.
  expect(textsOf(savedMeanwhile)).toEqual(['mine too', 'B']);
  // The status stays "saving" because 'mine too' hasn't reached the server yet.
  expect(savedMeanwhile.outlineEditByMeeting[5]).toMatchObject({ status: 'saving', revision: 3 });

  // The editor must load the changes by others. Otherwise, the next letter that the user types would restore the old
  // text.
  const saved = (...texts: string[]) =>
    slice.outlineSaveSucceeded({ meetingId: 5, outline: outline(...texts), current: true });
  const own = notepadAfter([saved('mine too', 'B ')], savedMeanwhile);
  // 'B ' differs from 'B' only by a space at the end. The text is taken over, but the revision
  // stays at 3, so the editor isn't loaded again. The different words 'theirs' below raise it to
  // 4.
  expect([textsOf(own), own.outlineEditByMeeting[5]?.revision]).toEqual([['mine too', 'B '], 3]);
  const joined = notepadAfter([saved('mine too', 'theirs')], own);
  expect([textsOf(joined), joined.outlineEditByMeeting[5]?.revision]).toEqual([['mine too', 'theirs'], 4]);
});

test.each([
  ['a line that a colleague has added', ['one two', 'theirs'], ['one two mine', 'theirs']],
  ['the user’s new word in a line that the AI has rewritten', ['one'], ['one two mine']],
])('when an outline is loaded while the user’s change is being saved, keeps %s', (_kept, loaded, after) => {
  // The user has added 'mine' to 'one two' and sent it, and an outline without that word is loaded
  // before the response arrives.
  const sent = { blocks: outline('one two mine').blocks, at: 1 };
  const saving = notepadAfter([
    ready(outline('one two')),
    slice.outlineEdited({ meetingId: 5, blocks: sent.blocks }),
    slice.outlineSaveStarted({ meetingId: 5 }),
    slice.outlineSent({ meetingId: 5, ...sent }),
    ready(outline(...loaded)),
  ]);
  const saved = slice.outlineSaveSucceeded({ meetingId: 5, outline: outline('one two mine'), current: true, sent });
  // Both states must show the same texts. In the first case the response to the save lacks
  // 'theirs', and this must not remove the line that was loaded in the meantime.
  expect([saving, notepadAfter([saved], saving)].map(textsOf)).toEqual([after, after]);
});

test('an outline no longer counts as being saved when the user undoes the change before the save fails', () => {
  // The texts are typed after the save has started. 'abc' still differs from the server's 'a', but
  // going back to 'a' leaves nothing to save, so the status becomes idle without waiting for the
  // response.
  const statusAfter = (...texts: string[]) =>
    notepadAfter([
      ready(outline('a')),
      slice.outlineEdited({ meetingId: 5, blocks: outline('ab').blocks }),
      slice.outlineSaveStarted({ meetingId: 5 }),
      ...texts.map((text) => slice.outlineEdited({ meetingId: 5, blocks: outline(text).blocks })),
    ]).outlineEditByMeeting[5]?.status;
  expect([statusAfter('abc'), statusAfter('abc', 'a')]).toEqual(['saving', 'idle']);
});

test('the error about an unsaved outline disappears when the server turns out to have the changes', () => {
  const { outlineEditByMeeting } = notepadAfter([
    ready(outline('a')),
    slice.outlineEdited({ meetingId: 5, blocks: outline('ab').blocks }),
    slice.outlineSaveFailed({ meetingId: 5, error: 'Not saved', keep: true }),
    ready(outline('ab')),
  ]);
  // The loaded 'ab' equals the text that the failed save had kept, so nothing is unsent any more.
  expect(outlineEditByMeeting[5]).toMatchObject({ status: 'saved', error: null });
});

test.each<[string, OutlineBlock['source'], OutlineBlock[], boolean]>([
  ['can undo a rewrite by the AI', 'ai', [], true],
  ['can undo a rewrite of a text that the user had edited', 'edited', [], true],
  [
    'cannot undo it if it arrives with the words of a colleague',
    'ai',
    [{ ...block('b9', 'theirs'), source: 'user' }],
    false,
  ],
])('the user %s', (_case, source, theirs, canUndo) => {
  const rewritten = { version: 1, blocks: [...outline('shorter', 'b').blocks, ...theirs] };
  const state = notepadAfter([
    ready({ version: 1, blocks: [{ ...block('b0', 'long'), source }, block('b1', 'b')] }),
    slice.sectionRevisionRequested({
      meetingId: 5,
      section: 'outline',
      blockId: 'b0',
      action: 'shorten',
      startedAt: 1,
    }),
    ready(rewritten),
  ]);
  const edit = state.outlineEditByMeeting[5];
  // A change can be undone while `ownRevision` equals `revision`. In the third case the same load
  // also brings in b9 from a colleague, so the two numbers must differ.
  expect(edit?.ownRevision === edit?.revision).toBe(canUndo);
});

test('a word that the user finishes typing while the AI rewrites the outline does not appear twice', () => {
  // 'hel' has been sent, and the user has typed on to 'hello'. The server's 'hel' must be
  // recognized as the text that was sent, so that only 'lo' counts as the user's addition.
  const [sent, typed] = [outline('hel', 'b'), outline('hello', 'b')];
  const typing = notepadAfter([
    ready(outline('a', 'b')),
    slice.outlineEdited({ meetingId: 5, blocks: sent.blocks }),
    slice.outlineSent({ meetingId: 5, blocks: sent.blocks, at: 1 }),
    slice.outlineEdited({ meetingId: 5, blocks: typed.blocks }),
  ]);
  const rewritten: NotepadOutline = {
    version: 1,
    blocks: [{ ...block('b0', 'hel'), source: 'edited' }, block('b1', 'new')],
  };
  const artifacts = { ...written, status: 'ready' as const, error_message: null, outline: rewritten };
  // The rewritten outline can arrive through either action. Both start from the same state and
  // must keep 'hello' while taking 'new' for b1.
  for (const action of [
    slice.outlineSectionAdopted({ meetingId: 5, outline: rewritten, blockId: 'b1' }),
    slice.sectionSaveSucceeded({ meetingId: 5, section: 'outline', artifacts }),
  ])
    expect(textsOf(notepadAfter([action], typing))).toEqual(['hello', 'new']);
});

test('the user can undo the deletion of a whole outline, and the restored text is sent to the server', () => {
  const { blocks } = outline('a');
  const emptied = [
    ready(outline('a')),
    slice.outlineEdited({ meetingId: 5, blocks: [] }),
    slice.outlineSent({ meetingId: 5, blocks: [], at: 1 }),
  ];
  const saved = slice.outlineSaveSucceeded({ meetingId: 5, outline: outline(), current: true });
  const settled = notepadAfter([...emptied, saved, slice.outlineLetGo({ meetingId: 5 }), ready(null)]);
  // The server reports null for a deleted outline, but the state keeps an outline without blocks,
  // so the result is an empty list and not undefined.
  expect(textsOf(settled)).toEqual([]);
  // Undo must restore the outline even if the response to the request that deleted it was lost.
  const read = slice.outlineRead({ meetingId: 5, outline: null, asked: nextRequestNumber(), askedAt: 9, within: 99 });
  const undone = notepadAfter([...emptied, slice.outlineEdited({ meetingId: 5, blocks }), read]);
  // The restored 'a' equals the outline from before the deletion. It must still count as a local
  // edit, because otherwise it would not be sent and the server would keep the empty outline.
  expect([textsOf(undone), isOutlineLocallyEdited(undone, 5)]).toEqual([['a'], true]);
});

test('unsent changes of a closed window do not replace text that the user has typed in another window', () => {
  // `confirmed` is the server's outline on which the closed window had based its changes.
  // Comparing with it shows which blocks that window really changed.
  const { blocks: confirmed } = outline('a', 'b');
  const restored = notepadAfter([
    slice.noteCopyHydrated({ meetingId: 5, artifacts: { ...written, status: 'ready', outline: outline('a', 'b') } }),
    slice.outlineEdited({ meetingId: 5, blocks: outline('a mine', 'b').blocks }),
    slice.outlineRestored({ meetingId: 5, blocks: outline('a', 'b left').blocks, confirmed, known: [] }),
  ]);
  // The closed window had changed only b1, because its 'a' equals the confirmed text. So b0 keeps
  // 'a mine' from the open window, and b1 becomes 'b left'.
  expect(textsOf(restored)).toEqual(['a mine', 'b left']);
});

test("the server's outline replaces the user's changes if the server has rejected them, but not if they could not be sent", () => {
  const edited = notepadAfter([
    ready(outline('a')),
    slice.outlineEdited({ meetingId: 5, blocks: outline('mine').blocks }),
  ]);
  const fail = (keep: boolean) => notepadAfter([slice.outlineSaveFailed({ meetingId: 5, error: 'no', keep })], edited);
  // With `keep` the changes could not be sent and stay. Without it the server has rejected them,
  // and the text goes back to the confirmed 'a'.
  expect([textsOf(fail(true)), textsOf(fail(false))]).toEqual([['mine'], ['a']]);
});

test('finished AI notes stay visible while they are being loaded or written again', () => {
  const state = notepadAfter([
    slice.meetingUpserted(aNote(5, { status: 'completed' })),
    ready(outline('a')),
    slice.artifactsLoadStarted({ meetingId: 5 }),
    slice.artifactStatus({ meetingId: 5, status: 'failed', readFailed: true }),
    slice.artifactStatus({ meetingId: 5, status: 'pending' }),
  ]);
  // Neither the failed load nor the later "pending" replaces "ready", and the failure also ends
  // the loading that had started.
  expect(state.artifactsByMeeting[5]).toMatchObject({ status: 'ready', loading: false });
  const again = notepadAfter(
    [
      slice.meetingStatusUpdated({ meetingId: 5, status: 'processing', processingStage: 'summary' }),
      slice.artifactsPartial({ meetingId: 5, ...written, decisions: ['x'], themes: ['y'], partsReady: ['insights'] }),
      slice.processingProgressUpdated({ meetingId: 5, percent: 40 }),
    ],
    state,
  );
  expect(again.artifactsByMeeting[5]).toMatchObject({ decisions: ['x'], themes: ['y'], partsReady: ['insights'] });
  const failed = notepadAfter(
    [slice.meetingStatusUpdated({ meetingId: 5, status: 'failed', failureReason: 'canceled' })],
    again,
  );
  // The failure clears both the progress of 40 percent and the stage 'summary'. Otherwise, a
  // failed note would still look as if it were being processed.
  expect(failed.processingProgressByMeeting[5]).toBeNull();
  expect(failed.meetings.byId.get(5)).toMatchObject({
    status: 'failed',
    failure_reason: 'canceled',
    processing_stage: null,
  });
});

test('uses the stored copy of a note only for the parts that the server has not sent yet', () => {
  const copy = slice.noteCopyHydrated({
    meetingId: 5,
    detail: aNote(5, { title: 'Old', notes_html: '<p>kept</p>', recording: { url: 'https://old.example' } }),
    artifacts: { ...written, status: 'ready', decisions: ['kept'] },
    actionItems: [],
    transcript: { segments: [], ready: true },
  });
  const listed = notepadAfter([slice.meetingUpserted(aNote(5, { notes_html: null })), copy]);
  // Null means that the server hasn't sent the text yet, so only the text comes from the copy. The
  // expected note is built without the copy's title 'Old' and its recording.
  expect(listed.meetings.byId.get(5)).toEqual(aNote(5, { notes_html: '<p>kept</p>' }));
  expect(listed.artifactsByMeeting[5]?.decisions).toEqual(['kept']);
  const loaded = notepadAfter([slice.meetingUpserted(aNote(5, { notes_html: '' })), ready(null), copy]);
  // An empty string is a text that the server has sent, unlike null, so the copy must not fill it.
  // The same goes for the loaded notes of the AI, whose decisions are an empty list.
  expect(loaded.meetings.byId.get(5)?.notes_html).toBe('');
  expect(loaded.artifactsByMeeting[5]?.decisions).toEqual([]);
});

test('a late response to an older request does not end a newer rewrite by the AI', () => {
  const of = { meetingId: 5, section: 'outline', blockId: 'b0' } as const;
  const pending = notepadAfter([
    slice.sectionRevisionRequested({ ...of, action: 'shorten', startedAt: 1 }),
    slice.sectionRevisionAccepted({ ...of, revisionId: '9' }),
    slice.sectionRevisionSettled({ ...of, revisionId: '7', outcome: 'applied' }),
  ]);
  // The accepted rewrite has the ID '9', so a response for '7' leaves it pending.
  expect(pending.sectionRevisionsByMeeting[5]?.['outline:b0']).toMatchObject({ status: 'pending', revisionId: '9' });
  const settled = notepadAfter([slice.sectionRevisionSettled({ ...of, revisionId: '9', outcome: 'applied' })], pending);
  // Once the matching rewrite is applied, its entry goes, and so does the entry of the meeting,
  // which has no other.
  expect(settled.sectionRevisionsByMeeting).toEqual({});
});

test('saving the summary does not change an unsent outline', () => {
  const saved: NotepadArtifacts = {
    status: 'ready',
    summary: 'New',
    decisions: [],
    risks: [],
    themes: [],
    error_message: null,
  };
  const state = notepadAfter([
    ready(outline('a')),
    slice.outlineEdited({ meetingId: 5, blocks: outline('mine').blocks }),
    slice.sectionEditOpened({ meetingId: 5, section: 'summary', draft: 'New' }),
    slice.sectionSaveSucceeded({
      meetingId: 5,
      section: 'summary',
      artifacts: { ...saved, outline: outline('theirs') },
    }),
  ]);
  // The response to saving the summary also contains the outline 'theirs'. It must be ignored
  // here, because the saved section is the summary and the user's 'mine' is still unsent.
  expect(textsOf(state)).toEqual(['mine']);
  expect(state.artifactsByMeeting[5]?.summary?.content).toBe('New');
  expect(state.sectionEditByKey['5:summary']?.draft).toBeNull();
});
