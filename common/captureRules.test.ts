/*
 * Checks the rules that capture data has to pass: which annotation files are parsed, which content
 * type a path gets, which errors count as a cancelled selection, which send targets are valid, and
 * how the microphone meter moves. The annotation tests start from one valid record and replace
 * parts of it, so a result of null points to the replaced part. The functions are called directly
 * with plain values, and no test depends on another.
 */
import { expect, test } from 'vitest';
import { parseAnnotationsSidecar } from './annotationsFile';
import { captureFileKindOf } from './captureFiles';
import { isAreaCaptureCancelled, isValidSendTarget } from './captureValues';
import { meterHeights, meterPeak } from './microphoneMeter';

const crop = { type: 'crop', id: 'c1', rect: { x: 1, y: 2, width: 30, height: 20 } };
const point = { x: 1, y: 2 };
/**
 * Starts and ends at the same point, so the first test also shows that an arrow without length is
 * accepted.
 */
const arrow = {
  type: 'annotation',
  annotation: { id: 'a1', kind: 'arrow', from: point, to: point, color: '#f00', strokeWidth: 2 },
};
const record = {
  format: 'vuzirodez-desktop/annotations',
  version: 1,
  createdAt: '2026-03-01T08:00:00.000Z',
  image: { width: 640, height: 480, scaleFactor: 2 },
  original: { dataUrl: 'data:image/png;base64,AAAA' },
  ops: [crop, arrow],
};
/**
 * The spread is shallow: a change replaces a whole top-level property, so `image: { width: 0,
 * height: 480 }` also drops `scaleFactor`. The parser gets JSON text, as it would from a file.
 */
const parse = (change: object) => parseAnnotationsSidecar(JSON.stringify({ ...record, ...change }));

test('reads a saved annotations file', () => {
  expect(parse({})).toEqual(record);
});

test.each([
  ['an unknown version', { version: 2 }],
  ['a version that is a string', { version: '1' }],
  ['an unknown format', { format: 'other/annotations' }],
  ['an image without a width', { image: { width: 0, height: 480 } }],
  ['a fraction of a pixel as width', { image: { width: 10.5, height: 480 } }],
  ['an image from a website', { original: { dataUrl: 'https://example.org/a.png' } }],
  ['operations that are not a list', { ops: { 0: crop } }],
  // Any invalid entry in `ops` could hide something private in the image, so the whole file is rejected.
  ['an invalid crop', { ops: [arrow, { ...crop, rect: { x: '1', y: 2, width: 3, height: 4 } }] }],
  ['an annotation without a kind', { ops: [arrow, { type: 'annotation', annotation: { id: 'a2' } }] }],
  ['an annotation of an unknown kind', { ops: [arrow, { type: 'annotation', annotation: { id: 'a2', kind: 'fog' } }] }],
  ['an unknown operation', { ops: [arrow, { type: 'filter' }] }],
])('rejects an annotations file with %s', (_case, change) => {
  expect(parse(change)).toBeNull();
});

test('accepts an annotations file even if its time or scale factor is invalid', () => {
  const image = { width: 640, height: 480, scaleFactor: 0 };
  // The invalid time becomes the start of 1970, the scale factor of 0 is dropped, and the unknown
  // property `future` doesn't reach the result.
  expect(parse({ createdAt: 5, future: true, image, ops: [crop, arrow] })).toEqual({
    ...record,
    createdAt: '1970-01-01T00:00:00.000Z',
    image: { width: 640, height: 480 },
  });
  // Text that breaks off gives null too, not the error that `JSON.parse` throws.
  expect(parseAnnotationsSidecar('{"format":')).toBeNull();
});

// Capital letters in an extension don't matter. A name that is nothing but an extension has no
// type, and neither has a file whose folder contains the dot. "constructor" is a property that
// plain objects inherit, so a careless lookup by extension would find something.
test.each([
  ['/home/ada/Shot.PNG', 'image/png'],
  ['C:\\Films\\demo.MOV', 'video/quicktime'],
  ['clip.m4v', 'video/mp4'],
  ['/home/ada/.png', undefined],
  ['/home/ada/v1.png/notes', undefined],
  ['notes.constructor', undefined],
])('detects the content type of %s', (path, contentType) => {
  expect(captureFileKindOf(path)?.contentType).toBe(contentType);
});

test('recognises the error of a cancelled selection by its message, because the error loses its class on the way to a page', () => {
  // The message has a prefix here, so comparing it for equality would miss it.
  expect(isAreaCaptureCancelled(new Error('capture:select-area: Area capture cancelled'))).toBe(true);
  expect(isAreaCaptureCancelled('Area capture cancelled')).toBe(true);
  expect(isAreaCaptureCancelled({ message: 'Area capture cancelled' })).toBe(false);
});

test.each([
  [{ roomId: 7 }, true],
  [{ roomId: 7, parentMessageId: 9, roomName: 'stores', inThread: true }, true],
  [{ roomId: '7' }, false],
  [{ roomId: 7, parentMessageId: 0 }, false],
  [null, false],
])('%j is a valid chat or thread to send a capture to: %s', (target, isValid) => {
  // Identifiers must be whole numbers above 0, so a `parentMessageId` of 0 is rejected even beside
  // a valid `roomId`.
  expect(isValidSendTarget(target)).toBe(isValid);
});

test('the microphone meter is flat in silence, rises at once and falls slowly', () => {
  // The set leaves a single 4 only if all bars have the same height. A level of 0.0017 is about
  // -55.4 dB and still counts as silence.
  expect(new Set(meterHeights(meterPeak(0.0017, 0)))).toEqual(new Set([4]));
  expect(Math.max(...meterHeights(meterPeak(1, 0)))).toBe(14);
  // 0.01 is -40 dB, which lies 15 dB above -55 dB, on a range of 55 dB up to full level.
  expect(meterPeak(0.01, 0)).toBeCloseTo(15 / 55);
  expect(meterPeak(0, 0.5)).toBeCloseTo(0.41);
  // Each peak is passed to the next call, so a NaN that got through could stay in the meter.
  expect(meterPeak(Number.NaN, 0)).toBe(0);
});
