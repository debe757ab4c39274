/*
 * Runs lists of actions through the notepad's state and checks what they leave behind: the stored
 * transcript, the lines shown live, the phase of the recording, the prompt for a call and the
 * model's status. A test can pass an earlier result as the starting state, so several outcomes can
 * branch from the same situation.
 */
import { expect, test } from 'vitest';
import type { CaptureState } from '../../../common/zozuri/zozuriRecords';
import * as slice from '../aiNotepadSlice';
import { aNote, notepadAfter } from '../testRecords';
import type { LiveTranscriptLine } from './captureState';

const host: CaptureState = {
  recording: true,
  paused: false,
  finishing: false,
  startedAt: 1000,
  pausedAt: null,
  pausedMs: 0,
  question: null,
  secondCall: null,
  silent: { mic: false, system: false },
  problems: [],
};
/**
 * A recording needs both actions: the first adds the note with the status "capturing", and the
 * second ties the recording to it.
 */
const started = [
  slice.meetingUpserted(aNote('local-1', { status: 'capturing' })),
  slice.recordingNoteCreated({ noteId: 'local-1', startedAt: 1000, title: 'Call' }),
];
/**
 * The text doubles as the ID, so that the expected lists below are readable.
 */
const line = (text: string, fields: Partial<LiveTranscriptLine> = {}) =>
  slice.zozuriTranscriptReceived({ id: text, source: 'mic', text, isFinal: true, ...fields });

test('a transcript contains complete sentences and shows where speech is missing, in chronological order', () => {
  const { recording, zozuri } = notepadAfter([
    ...started,
    line('Hel', { isFinal: false }),
    line('Hello', { atMs: 1000 }),
    line('Broken', { isError: true }),
    line('Bye', { atMs: 20_000, source: 'system', speaker: 'Ann' }),
    slice.recordingGapReceived({ id: 'gap-1', gap: { seconds: 3, reason: null }, atMs: 10_000 }),
    line('Wel', { isFinal: false }),
    line(' '),
  ]);
  // The gap arrives after "Bye", but its time of 10,000 puts it between 1000 and 20,000. "Broken"
  // is missing because lines with an error aren't stored.
  expect(recording.segments.map(({ id }) => id)).toEqual(['Hello', 'gap-1', 'Bye']);
  // The blank last line has cleared the unfinished "Wel".
  expect(recording.interim.mic).toBeNull();
  // "Hello" has replaced the unfinished "Hel". The line with an error is shown here, although it
  // isn't stored.
  expect(zozuri.liveTranscript.map(({ text }) => text)).toEqual(['Hello', 'Broken', 'Bye']);
});

test('speech is stored only during a recording, and a very long transcript loses its beginning', () => {
  const { recording, zozuri } = notepadAfter([line('Hello')]);
  // No note is being recorded, so the line only appears in the live list.
  expect([recording.segments.length, zozuri.liveTranscript.length]).toEqual([0, 1]);
  const heard = Array.from({ length: 8000 }, (_, at) => ({ id: `${at}`, source: 'mic' as const, text: 'x', atMs: at }));
  const before = notepadAfter(started);
  const full = { ...before, recording: { ...before.recording, segments: heard } };
  const long = notepadAfter(
    Array.from({ length: 203 }, (_, at) => line(`new ${at}`)),
    full,
  );
  // 8000 old segments and 203 new ones exceed the limit by 203, so the IDs 0 to 202 are dropped.
  expect([long.recording.segments.length, long.recording.segments[0]?.id]).toEqual([8000, '203']);
  expect(long.zozuri.liveTranscript).toHaveLength(200);
});

test('the page shows when the host has paused or stopped the recording', () => {
  const paused = notepadAfter([
    ...started,
    slice.recordingStateMirrored({ ...host, paused: true, pausedAt: 5000, problems: ['mic-blocked'] }),
  ]);
  expect(paused.recording).toMatchObject({ phase: 'paused', pausedAt: 5000, problems: ['mic-blocked'] });
  // The second action finds no pause to end and must leave the state valid.
  const resumed = notepadAfter([slice.recordingPhaseSet('recording'), slice.recordingPhaseSet('recording')], paused);
  expect(resumed.recording.pausedAt).toBeNull();
  // Starts from the paused state again, not from the resumed one.
  const stopped = notepadAfter([slice.recordingStateMirrored({ ...host, recording: false })], paused);
  expect(stopped.recording).toMatchObject({ phase: 'stopping', problems: [] });
  expect(stopped.meetings.byId.get('local-1')?.status).toBe('saving');
});

test('after a call has ended, the app can show a prompt for the next call', () => {
  const signal = (confidence: number) =>
    slice.zozuriCallSignalUpdated({ state: 'active', confidence, matchedApp: 'Zoom' });
  const dismissed = notepadAfter([slice.zozuriToastDismissed()]);
  // Both signals start from the same dismissed prompt. A confidence of 60 leaves it resolved, and
  // 59 makes it unresolved.
  expect([60, 59].map((confidence) => notepadAfter([signal(confidence)], dismissed).zozuri.toastResolved)).toEqual([
    true,
    false,
  ]);
});

test('shows the progress and the errors of the transcription model', () => {
  const { model } = notepadAfter([
    slice.zozuriModelStatusChanged({ state: 'downloading', version: '2' }),
    slice.zozuriModelProgress({ percent: 40.4 }),
    slice.zozuriModelProgress({ percent: Number.NaN }),
    slice.zozuriModelStatusChanged({ state: 'downloading' }),
  ]).zozuri;
  // 40.4 is rounded, the progress that isn't a number is ignored, and the last status keeps the
  // earlier version.
  expect(model).toMatchObject({ percent: 40, version: '2' });
  // Progress without an earlier status is enough to show a download.
  expect(notepadAfter([slice.zozuriModelProgress({ percent: 7 })]).zozuri.model.state).toBe('downloading');
  expect(notepadAfter([slice.zozuriModelStatusChanged({ state: 'error' })]).zozuri.model).toMatchObject({
    error: 'unknown error',
    retryable: true,
  });
});
