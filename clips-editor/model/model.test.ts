/*
 * Tests the editor model's calculations with small, fixed inputs: toolbar, options, history,
 * geometry, label positions and the reading of stored annotations. No test draws anything or
 * depends on another one.
 */
import { expect, it } from 'vitest';
import type { Annotation } from './annotation';
import { pushHistory, redoHistory, undoHistory } from './editHistory';
import { displayWidth, hexToRgba, markScaleOf, pointerAngle } from './geometry';
import { placeCommentLabel } from './newShapes';
import { optionKeysFor } from './options';
import { readAnnotationOps } from './readAnnotationOps';
import { type EditorTool, filterToolBar, type ToolBarEntry, videoTools } from './toolBar';

const names = (entries: ToolBarEntry[]) => entries.map((entry) => ('tool' in entry ? entry.tool : entry.id)).join(' ');

it('omits unnecessary dividers from the toolbar', () => {
  expect(names(filterToolBar(videoTools))).toContain('comment step d3 eraser highlight blur magnifier');
  // `undo` and `redo` stay although the set doesn't contain them, and no divider remains between
  // the four names.
  expect(names(filterToolBar(new Set<EditorTool>(['select', 'text'])))).toBe('select undo redo text');
});

it('the options bar shows each option of several selected annotations only once, in a fixed order', () => {
  expect(optionKeysFor([{ kind: 'blur' }])).toEqual([]);
  expect(optionKeysFor([{ kind: 'text' }, { kind: 'blur' }, { kind: 'magnifier' }])).toEqual([
    'stroke',
    'strokeWidth',
    'fill',
    'fontColor',
    'font',
    'magnifier',
  ]);
});

it('undoes and redoes changes, and drops the redo steps after a new change', () => {
  const first = { past: [], present: 'a', future: [] };
  expect(undoHistory(first)).toBeNull();
  expect(redoHistory(first)).toBeNull();
  // After a, b and c, one undo makes b the present document and moves c to `future`.
  const undone = undoHistory(pushHistory(pushHistory(first, 'b'), 'c'));
  expect(undone).toEqual({ past: ['a'], present: 'b', future: ['c'] });
  expect(undone && redoHistory(undone)).toEqual({ past: ['a', 'b'], present: 'c', future: [] });
  expect(undone && pushHistory(undone, 'd').future).toEqual([]);
});

it('calculates the colours, angles and image sizes that the editor needs', () => {
  // Each short digit is doubled: abc becomes aabbcc, which is 170, 187 and 204.
  expect(hexToRgba('#abc', 0.5)).toBe('rgba(170, 187, 204, 0.5)');
  expect(hexToRgba('rgb(1,2,3)', 0.5)).toBe('rgb(1,2,3)');
  const centre = { x: 10, y: 10 };
  // y grows downwards, so the second point is below the centre, at 180 degrees.
  expect([pointerAngle({ x: 20, y: 10 }, centre), pointerAngle({ x: 10, y: 20 }, centre)]).toEqual([90, 180]);
  // A factor of 0 is ignored, so the width stays 200. An invalid width gives 0.
  expect([displayWidth(200, 2), displayWidth(200, 0), displayWidth(Number.NaN, 1)]).toEqual([100, 200, 0]);
});

it('places the label of a comment at the tail of its arrow, but always inside the image', () => {
  const label = { width: 100, height: 40 };
  const area = { width: 500, height: 300 };
  // The label is centred vertically on the tail: 100 - 40 / 2 = 80. In the second case, the
  // image's edges limit it to 500 - 100 = 400 and 300 - 40 = 260.
  expect(placeCommentLabel({ x: 200, y: 100 }, { x: 100, y: 100 }, label, area)).toEqual({ x: 200, y: 80, ...label });
  expect(placeCommentLabel({ x: 490, y: 290 }, { x: 100, y: 100 }, label, area)).toMatchObject({ x: 400, y: 260 });
});

it('skips invalid annotations when a damaged file is opened', () => {
  const box = { x: 1, y: 2, width: 30, height: 40 };
  const text = { id: 't', kind: 'text', ...box, text: 'Hi', color: '#000', fontSize: 24 };
  const blur: Annotation = { id: 'b', kind: 'blur', ...box };
  const { text: _, ...textless } = text;
  // Only the first crop, the complete text and the blur are valid, at indexes 0, 2 and 4. The
  // others have a string as a coordinate, no text, no points or an unknown kind. Plain objects
  // inherit a property called `constructor`, so a simple lookup by kind would wrongly find
  // something.
  const ops = [
    { type: 'crop', id: 'c', rect: box },
    { type: 'crop', id: 'c', rect: { ...box, x: '1' } },
    ...[
      text,
      textless,
      blur,
      { id: 'f', kind: 'freehand', color: '#000', strokeWidth: 2 },
      { id: 'x', kind: 'constructor', ...box },
    ].map((annotation) => ({ type: 'annotation', annotation })),
    null,
  ];
  expect(readAnnotationOps(ops)).toEqual([ops[0], ops[2], ops[4]]);
});

// For the photo, the height decides: 3840 / 1440 = 2.67 is more than 5120 / 2560 = 2. The long
// screenshot is higher than 1.5 times its width, so its height is ignored and the pixel ratio of 1
// wins. A scale factor takes precedence over the size.
it.each([
  ['a photo', { width: 5120, height: 3840 }, 2.67],
  ['a full-screen capture', { width: 2560, height: 1440 }, 1],
  ['a long screenshot', { width: 1200, height: 9000 }, 1],
  ['a capture with a scale factor', { width: 5120, height: 3840, scaleFactor: 2 }, 2],
])('enlarges annotations on %s so that they can be read', (_, image, scale) => {
  expect(markScaleOf(image, 1)).toBeCloseTo(scale, 2);
});
