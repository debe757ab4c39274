// @vitest-environment jsdom
import { beforeEach, expect, it } from 'vitest';
import { recordingFigures, recordingLength } from '../../recorder/library/recordingFigures';
import type { UploadEntry } from '../../recorder/recorderSlice';
import type { Recording } from '../../recorder/service/recorderRecords';
import { copyCaptureToClipboardEnabled, copyLinkEarlyEnabled, nativeCaptureEnabled } from '../capturePreferences';
import { readCaptureSettings } from '../captureSettings';
import { dropHasSupportedFile, sortDroppedFiles } from './droppedFiles';
import { type LocalCapture, localUploadState } from './localCaptures';

// The settings test at the end expects defaults from an empty storage, so nothing may remain from
// an earlier test.
beforeEach(() => localStorage.clear());

// A new upload that is running or has failed hides the earlier success. A cancelled one doesn't:
// the capture still has its recording in the library, so it counts as uploaded.
it.each([
  [{ phase: 'done', url: 'u' }, 'uploaded'],
  [{ phase: 'failed' }, 'failed'],
  [{ phase: 'uploading' }, 'active'],
  [{ phase: 'cancelled' }, 'uploaded'],
])('when an uploaded capture is uploaded again and the new upload is %o, the capture counts as %s', (upload, kind) => {
  // The upload is found by the capture's ID, which is why the key in the uploads is also "c".
  const cloud = { recordingId: 1, url: 'old', uploadedAt: '' };
  expect(localUploadState({ id: 'c', cloud }, { c: upload as UploadEntry }).kind).toBe(kind);
});

it('rejects dragged files only if all of them have an unsupported type', () => {
  const file = (type: string) => ({ kind: 'file', type });
  // The four drags are: no items, a file whose type is blank, a mix with one supported file, and a
  // single unsupported file. Only the last is rejected.
  expect(
    [[], [file('')], [file('text/plain'), file('image/png')], [file('text/plain')]].map(dropHasSupportedFile),
  ).toEqual([true, true, true, false]);
});

// The rows cover unsupported extensions, an extension in capitals, and a supported file without a
// path on disk.
it.each([
  [['a.txt', 'b.doc'], '2 files can’t'.replace('’', "'")],
  [['a.PNG', 'b.png'], ''],
  [['nowhere.png'], 'Save the file to your computer first'],
])('for the dropped files %o, shows the message "%s"', (names, message) => {
  const files = names.map((name) => new File(['x'], name));
  // The second argument replaces the real path lookup. An empty path means that the file isn't
  // stored on this computer.
  const sorted = sortDroppedFiles(files, ({ name }) => (name.startsWith('nowhere') ? '' : `/tmp/${name}`));
  expect(sorted.message.startsWith(message)).toBe(true);
  expect(sorted.accepted.map(({ title }: LocalCapture) => title)).toEqual(message ? [] : ['a', 'b']);
});

// Fractions are cut off, not rounded: 59.9 stays at 0:59. Hours appear only once there are any,
// and a zero or missing length gives an empty text.
it.each([
  [59.9, '0:59'],
  [65, '1:05'],
  [3600, '1:00:00'],
  [0, ''],
  [null, ''],
])('formats %s seconds as "%s"', (seconds, text) => expect(recordingLength(seconds)).toBe(text));

it('if the latest statistics of a recording lack a value, shows the value from the list of recordings', () => {
  const recording = { kind: 'video', views_count: 4, unique_viewers_count: 2, completion_rate: 70 } as Recording;
  const values = (engagement?: object, changes = {}) =>
    recordingFigures({ ...recording, ...changes } as Recording, engagement).stats.map(({ value }) => value);
  // Plays come from the statistics (9, not 4). The viewers are absent there and the completion
  // rate is null, so 2 and 70% come from the list.
  expect(values({ plays: 9, completionRate: null })).toEqual(['9', '2', '70%']);
  // Zero plays is a real value and doesn't fall back to 4. The completion rate is then left out.
  expect(values({ plays: 0 })).toEqual(['0', '2']);
  expect(values(undefined, { kind: 'screenshot' })).toEqual(['4', '2']);
});

it('replaces invalid stored capture settings with valid ones', () => {
  const read = () => [copyCaptureToClipboardEnabled(), copyLinkEarlyEnabled(), nativeCaptureEnabled()];
  expect(read()).toEqual([true, true, false]);
  for (const key of ['copy-to-clipboard', 'copy-link-early', 'use-native-capture']) {
    localStorage.setItem(`capture-${key}`, 'yes');
  }
  // An unknown value doesn't give the same result everywhere: copying to the clipboard turns off,
  // while copying the link early stays on.
  expect(read()).toEqual([false, true, false]);
  localStorage.setItem('capture-settings', '{"format":"jpeg","filenameTemplate":"  "}');
  // The fields are checked separately. The valid format survives, and only the blank file name
  // template is replaced.
  expect(readCaptureSettings()).toEqual({ format: 'jpeg', filenameTemplate: 'video' });
});
