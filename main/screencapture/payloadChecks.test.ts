/*
 * Feeds sample payloads to the type guards and compares each answer with the expected one. A row
 * names a guard, a value and the result. Several rows spread a valid sample and change or add one
 * field, so that a rejection can come only from that field.
 */
import { expect, test } from 'vitest';
import * as payloadChecks from './payloadChecks';

/**
 * The spread turns the module's exports into a plain object. A row can then pick a guard by its
 * name, and `keyof typeof tests` reports a misspelt name when types are checked.
 */
const tests = { ...payloadChecks };

const area = { x: 0, y: 0, width: 10, height: 10 };
const png = 'data:image/png;base64,AAAA';
const still = { dataUrl: png, width: 1, height: 1, capturedAt: '2026-03-01T08:00:00.000Z' };
const editor = { image: still, format: 'png', filenameTemplate: 'Image' };
const saving = { dataUrl: png, format: 'png', filenameTemplate: 'Image' };
const labels = { title: 'Scrolling', start: 'Start', stop: 'Done', cancel: 'Cancel' };
const scroll = { target: 'region', labels, status: { phase: 'ready', text: 'Scroll' } };

// Many rows test a boundary: 0 fails where a positive number is needed, `''` fails where text must
// be filled, and 1.5 fails as a recording id. Upper case is treated in two ways: `HTTPS:` passes
// because its pattern ignores case, while the upper-case data URL fails because `startsWith`
// compares exactly.
test.each<[keyof typeof tests, unknown, boolean]>([
  ['isCaptureScreenRequest', { sourceId: 'screen:1:0' }, true],
  ['isCaptureScreenRequest', { sourceId: 'screen:1:0', hideAppWindow: 'yes' }, false],
  ['isCaptureScreenRequest', undefined, false],
  ['isSelectAreaRequest', { sourceId: 's', fixedWidth: 800 }, true],
  ['isSelectAreaRequest', { sourceId: 's', fixedWidth: 0, fixedHeight: 10 }, false],
  ['isScrollCaptureRequest', scroll, true],
  ['isScrollCaptureRequest', { ...scroll, labels: { ...labels, stop: undefined } }, false],
  ['isCopyImageRequest', { dataUrl: 'data:text/html,<p>' }, false],
  ['isCopyImageRequest', { dataUrl: png.toUpperCase() }, false],
  ['isSaveImageRequest', saving, true],
  ['isSaveImageRequest', { ...saving, annotations: { ops: [] } }, false],
  ['isSaveImageRequest', { ...saving, replacePath: '' }, false],
  ['isTrimVideoRequest', { sourcePath: 'a.mp4', filenameTemplate: '', segments: [] }, false],
  ['isImageEditorRequest', { ...editor, cloudRecordingId: 12 }, true],
  ['isImageEditorRequest', { ...editor, cloudRecordingId: 1.5 }, false],
  ['isImageEditorRequest', { ...editor, cloudRecordingId: 0 }, false],
  ['isVideoEditorRequest', { filenameTemplate: '', buffer: new Uint8Array(1) }, true],
  ['isVideoEditorRequest', { filenameTemplate: '', path: '/home/ada/a.mp4' }, true],
  ['isVideoEditorRequest', { filenameTemplate: '', path: '' }, false],
  ['isRecordingBarRequest', { mode: 'custom', displayBounds: { ...area, width: 0 } }, false],
  ['isCaptureDialogAnswer', { kind: 'cancel', requestId: '1' }, true],
  ['isCaptureDialogAnswer', { kind: 'window-picker', requestId: '1' }, false],
  ['isCaptureDialogAnswer', { kind: 'cancel', requestId: '' }, false],
  ['isCopyCaptureWithLinkRequest', { savedPath: 'a.png', link: 'http://acme.example/1' }, false],
  ['isFetchAnnotationsRequest', { url: 'HTTPS://acme.example/1' }, true],
  ['isFetchAnnotationsRequest', { url: 'file:///etc/passwd' }, false],
])('the check %s accepts %j: %s', (name, value, passes) => {
  expect(tests[name](value)).toBe(passes);
});
