// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import * as toasts from '../../foundation/utils/showToast';
import {
  meetingSelected,
  meetingUpserted,
  setActiveTranscriptSegmentId,
  transcriptFocusRequested,
  transcriptSegmentsLoaded,
} from '../aiNotepadSlice';
import { aiNotepadService as service } from '../service/aiNotepadService';
import { aNote } from '../testRecords';
import { findFocusSegment } from './findFocusSegment';
import { liveSegments, transcriptGapLabel } from './liveSegments';
import { readTaggedLines } from './readTaggedLines';
import { groupSpeakerTurns, type TranscriptLine } from './speakerTurns';
import { TranscriptDrawerBody } from './TranscriptDrawerBody';
import { TranscriptSegmentRow } from './TranscriptSegmentRow';
import { transcriptCopyText } from './transcriptCopyText';
import { countMatches } from './transcriptSearch';

const ann = { id: 's1', name: 'Ann' };
const bo = { id: 's2', name: 'Bo' };
const lines: TranscriptLine[] = [
  { id: '1', seq: 1, start_ms: 3_725_000, speaker: ann, text: 'We open “in April”…' },
  { id: '2', seq: 2, start_ms: 3_729_000, speaker: ann, text: ' ' },
  { id: '3', seq: 3, start_ms: 3_730_000, speaker: ann, text: 'The budget is ready.' },
  { id: '4', seq: 4, speaker: bo, t: '3740', text: 'Good.' },
  { id: '5', text: 'Nobody said this' },
];

test('joins consecutive lines of a speaker for display, search and copying', () => {
  expect(groupSpeakerTurns(lines).map(({ memberIds }) => memberIds.join())).toEqual(['1,2,3', '4', '5']);
  expect(transcriptCopyText(lines)).toBe(
    '[1:02:05] Ann: We open “in April”… The budget is ready.\n[1:02:20] Bo: Good.\nNobody said this',
  );
  expect(['budget april', '  ', 'x', 'o'].map((query) => countMatches(lines, query))).toEqual([1, null, 0, 3]);
});

test('finds the line of the transcript to which an AI response or a note refers', () => {
  const find = (focus: Parameters<typeof findFocusSegment>[1]) => findFocusSegment(lines, focus)?.id;
  expect(find({ segmentId: '3' })).toBe('3');
  expect(find({ seq: 4 })).toBe('4');
  expect(find({ startMs: 3_729_500 })).toBe('2');
  expect(find({ text: 'we OPEN in  april' })).toBe('1');
  // The quote may also be longer than the line that it contains.
  expect(find({ text: 'He said: the budget is ready. And more…' })).toBe('3');
  expect(find({ text: '…' })).toBeUndefined();
  // No line has this ID, and none has the number 99 below. The text or the time must then decide.
  expect(find({ segmentId: 'of an old transcript', text: 'The budget is ready' })).toBe('3');
  expect(find({ seq: 99, startMs: 3_729_500 })).toBe('2');
});

test('finds the user’s own lines by their marks when a transcript names no speakers', () => {
  // A mark holds until the next one, so "there" is still the user's. "Hello" comes before any mark
  // and counts as another person's. The last mark has a small letter, inner spaces and no colon,
  // which the pattern allows.
  const tagged = readTaggedLines([
    { id: 'a', text: 'Hello\n[R]: Hi\nthere' },
    { id: 'b', text: '[ l ] Bye' },
  ]);
  expect(tagged?.map(({ text, isSelf }) => `${text} ${isSelf}`)).toEqual([
    'Hello false',
    'Hi true',
    'there true',
    'Bye false',
  ]);
  expect(readTaggedLines(lines)).toBeNull();
});

test('says how long a gap in a transcript is, and names the speakers of a running recording', () => {
  // 0.2 s is raised to the minimum of 1 s. 59.6 s is rounded to 60 before it is split, which gives
  // 1 min and no seconds. 125 s are 2 × 60 + 5.
  expect([null, 0.2, 59.6, 125].map(transcriptGapLabel)).toEqual([
    'Not transcribed from here — transcription stopped',
    'Not transcribed (1 s)',
    'Not transcribed (1 min)',
    'Not transcribed (2 min 5 s)',
  ]);
  // Finished lines come before unfinished speech. `system` is null, so it adds no line.
  const heard = liveSegments({
    segments: [{ id: '1', source: 'system', speaker: 'B', text: 'Hello', atMs: 5 }],
    interim: { mic: 'And', system: null },
  });
  expect(heard.map(({ speaker, text }) => [speaker?.id, speaker?.name, text])).toEqual([
    ['them_b', 'Others B', 'Hello'],
    ['me', 'You', 'And'],
  ]);
});

const row = (id: string) => document.querySelector<HTMLElement>(`[data-segment-id="${id}"]`);
const press = (element: Element | null | undefined) => act(async () => (element as HTMLElement).click());

beforeEach(() => {
  // `useTranscriptFocus` calls `CSS.escape` and `scrollIntoView`, which are replaced for jsdom.
  // The IDs in these tests are plain digits, so returning them unchanged is enough.
  vi.stubGlobal('CSS', { escape: String });
  Element.prototype.scrollIntoView = vi.fn();
  // The tests share one store, so the reset comes before the sign-in and the sample data.
  store.dispatch({ type: 'navigation/resetStates' });
  store.dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  store.dispatch(meetingUpserted(aNote(5)));
  store.dispatch(transcriptSegmentsLoaded({ meetingId: 5, segments: lines as never, cursor: null }));
});

test('selected words of a live transcript stay selected while the speaker continues', async () => {
  const draw = pageForTest();
  const show = (text: string) => draw(<TranscriptSegmentRow segment={{ id: '1', text }} highlight={[]} />);
  await show('We sold sixty tents.');
  const words = document.querySelector('p span')?.firstChild as Text;
  // Offsets 3 to 13 cover "sold sixty" in this text node. They stay selected only if the next
  // drawing keeps the node and adds to its end. Setting its whole text anew would move both ends
  // of the selection to the start.
  getSelection()?.setBaseAndExtent(words, 3, words, 13);
  await show('We sold sixty tents, and Lena writes');
  expect([document.querySelector('p')?.textContent, String(getSelection())]).toEqual([
    'We sold sixty tents, and Lena writes',
    'sold sixty',
  ]);
});

test('a click on a line moves the player to this place in the recording, but renaming the speaker of a line does not', async () => {
  const rename = vi.spyOn(service, 'renameTranscriptSpeaker').mockRejectedValue(new Error('refused'));
  const toast = vi.spyOn(toasts, 'showToast').mockReturnValue('');
  await pageForTest()(<TranscriptDrawerBody mode="meeting" meetingId={5} />);
  await press(row('4')?.querySelector('p'));
  expect(store.getState().aiNotepad.seekTarget).toBe(3740);
  await act(async () => store.dispatch(setActiveTranscriptSegmentId('3')));
  expect(row('1')?.getAttribute('aria-current')).toBe('true');

  await press(row('1')?.querySelector('[title="Rename speaker"]'));
  const field = row('1')?.querySelector('input') as HTMLInputElement;
  // A space and 100 letters are typed. The service must receive the name trimmed and cut to 80
  // letters.
  field.value = ` ${'A'.repeat(100)}`;
  await act(async () => field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true })));
  expect(rename).toHaveBeenCalledExactlyOnceWith('t', 5, 's1', 'A'.repeat(80));
  // When the server rejects the new name, the old one returns and an error is shown.
  await vi.waitFor(() => expect(row('1')?.textContent).toContain('Ann'));
  // The plain error provides no message for the user, so the toast falls back to the translation
  // key.
  expect(toast).toHaveBeenCalledExactlyOnceWith('ai_notepad_speaker_rename_failed', 'error');
  expect(store.getState().aiNotepad.seekTarget).toBe(3740);
  // A note without a recording has no player. The click must not move the player of the next note instead.
  store.dispatch(meetingSelected({ meetingId: 6 }));
  expect(store.getState().aiNotepad.seekTarget).toBeNull();
});

test('scrolls to a line that another view requests, and clears a search that hides this line', async () => {
  await pageForTest()(<TranscriptDrawerBody mode="meeting" meetingId={5} />);
  const search = document.querySelector('input[type="text"]') as HTMLInputElement;
  await act(async () => {
    // React watches `value` through a setter on the element itself. The prototype's setter goes
    // past it, so React notices the new text when the `input` event arrives.
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(search, 'nothing of it');
    search.dispatchEvent(new Event('input', { bubbles: true }));
  });
  expect(row('1')).toBeNull();
  // The drawer shows note 5, so a request for note 6 must stay in the store.
  await act(async () => store.dispatch(transcriptFocusRequested({ meetingId: 6, seq: 3, text: '' })));
  expect(store.getState().aiNotepad.transcriptFocus).not.toBeNull();
  await act(async () => store.dispatch(transcriptFocusRequested({ meetingId: '5', seq: 3, text: '' })));
  expect(document.activeElement).toBe(row('1'));
  expect([store.getState().aiNotepad.transcriptFocus, search.value]).toEqual([null, '']);
});
