/*
 * Checks the pure functions behind the image editor: applying an option to an annotation, creating
 * an annotation from a drag, and the arithmetic of the crop. No page or hook is needed, since each
 * function gets plain objects and returns new ones or, where nothing changes, the object it was
 * given.
 */
import { expect, it } from 'vitest';
import type { Annotation } from '../model/annotation';
import { defaultFontFamily } from '../model/editorDefaults';
import { annotationFromDrag } from './annotationFromDrag';
import { clampCropRect, cropFromPoints, cropSourceRect, moveCropHandle } from './crop';
import { applyOption, type OptionChange } from './imageOptionsModel';
import { defaultDrawingSettings } from './useDrawingSettings';

const box = { x: 10, y: 10, width: 50, height: 40 };
/**
 * With satisfies, the object is checked against Annotation but keeps its own narrower type, so the
 * table below can read rect.strokeWidth.
 */
const rect = { id: 'r', kind: 'rect', ...box, color: '#f00', strokeWidth: 2 } satisfies Annotation;
const text: Annotation = { id: 't', kind: 'text', ...box, text: 'a', color: '#000', fontSize: 24, fontFamily: 'Mono' };
const blur: Annotation = { id: 'b', kind: 'blur', ...box };
const step: Annotation = { id: 's', kind: 'step', x: 1, y: 1, number: 1, radius: 9, color: '#f00' };
/**
 * The plain text has no border colour, so a new stroke width leaves it alone. This one has a
 * border and takes the width.
 */
const bordered = { ...text, borderColor: '#0f0', borderWidth: 3 };

// Null in the third column means that the very same object must come back, either because the kind
// lacks the option or because it already has the value.
it.each<[OptionChange, Annotation, object | null]>([
  [{ option: 'stroke', value: '#00f' }, rect, { color: '#00f' }],
  [{ option: 'stroke', value: '#00f' }, text, { color: '#000', borderColor: '#00f', borderWidth: 6 }],
  [{ option: 'stroke', value: '#00f' }, blur, null],
  [{ option: 'strokeWidth', value: 10 }, text, null],
  [{ option: 'strokeWidth', value: rect.strokeWidth }, rect, null],
  [{ option: 'strokeWidth', value: 10 }, bordered, { borderWidth: 10 }],
  [{ option: 'strokeWidth', value: 10 }, step, null],
  [{ option: 'fill', value: '#00f', opacity: 0.35 }, rect, { fillColor: '#00f', fillOpacity: 0.35 }],
  [{ option: 'fillOpacity', value: 0.5 }, rect, null],
  [{ option: 'fontColor', value: '#00f' }, step, { fontColor: '#00f' }],
  [{ option: 'fontSize', value: 44 }, text, { fontSize: 44 }],
  [{ option: 'lens', value: 'rect' }, rect, null],
])('the change %o applies only to annotations that have this option', (change, annotation, expected) => {
  const next = applyOption(annotation, change);
  if (expected) expect(next).toMatchObject(expected);
  // A change without effect must return the same object. Otherwise, it would become an undo step.
  else expect(next).toBe(annotation);
});

it('removes an option from an annotation when the user chooses its default value', () => {
  expect(applyOption(text, { option: 'fontFamily', value: defaultFontFamily })).not.toHaveProperty('fontFamily');
  const bold: Annotation = { ...text, fontStyle: 'bold' };
  expect(applyOption(bold, { option: 'fontStyle', value: 'normal' })).not.toHaveProperty('fontStyle');
  // Adds a fill and then clears it. The result must equal the original rectangle, so the opacity
  // has to go together with the colour.
  const filled = applyOption(rect, { option: 'fill', value: '#00f', opacity: 1 });
  expect(applyOption(filled, { option: 'fill', value: null, opacity: 1 })).toEqual(rect);
});

it('with a drawing tool, a click draws nothing, but a drag draws even an exactly horizontal line', () => {
  // Each drag starts at 100, 100, so x and y are the point where it ends.
  const draw = (tool: 'rect' | 'line' | 'eraser', x: number, y: number) =>
    annotationFromDrag(tool, { x: 100, y: 100 }, { x, y }, defaultDrawingSettings, 'rgb(1,2,3)');
  expect(draw('rect', 101, 101)).toBeNull();
  expect(draw('line', 101, 100)).toBeNull();
  expect(draw('line', 200, 100)).toMatchObject({ from: { x: 100, y: 100 }, to: { x: 200, y: 100 } });
  // This drag goes left and up, so the box starts at the end point: x is 60 and the width is 100 -
  // 60 = 40.
  expect(draw('eraser', 60, 80)).toMatchObject({ kind: 'erase', x: 60, y: 80, width: 40, color: 'rgb(1,2,3)' });
});

it('resizing a crop moves only the dragged edges, and keeps the crop inside the image', () => {
  const image = { width: 200, height: 100 };
  // The smallest crop is 8 pixels, so y can be at most 100 - 8 = 92, and the height of 5 grows to
  // 8.
  expect(clampCropRect({ x: -5, y: 98, width: 500, height: 5 }, image)).toEqual({ x: 0, y: 92, width: 200, height: 8 });
  // The right edge at 21.9 rounds to 22 and the left one to 1, which gives a width of 21. The
  // vertical edges round to 22 and 2, which gives a height of 20.
  expect(cropSourceRect({ x: 1.4, y: 1.6, width: 20.5, height: 20.4 }, image)).toEqual({
    x: 1,
    y: 2,
    width: 21,
    height: 20,
  });
  // A crop that ends at half a pixel must not be rounded to one that reaches beyond the image.
  expect(cropSourceRect({ x: 10.5, y: 0, width: 189.5, height: 100 }, image)).toMatchObject({ x: 11, width: 189 });
  expect(cropFromPoints({ x: 50, y: 50 }, { x: -30, y: 20 }, image)).toEqual({ x: 0, y: 20, width: 50, height: 30 });
  const rect = { x: 20, y: 20, width: 100, height: 50 };
  // Only 20 pixels are free on the left, so the movement of -60 is cut to -20 and the width grows
  // from 100 to 120.
  expect(moveCropHandle(rect, 'w', -60, 0, image)).toEqual({ x: 0, y: 20, width: 120, height: 50 });
  // The right edge stays at 120. At the smallest width of 8, the left edge therefore stops at 112.
  expect(moveCropHandle(rect, 'w', 200, 0, image)).toEqual({ x: 112, y: 20, width: 8, height: 50 });
  // A move keeps the size, so x stops at 200 - 100 = 100 and y stops at 0.
  expect(moveCropHandle(rect, 'move', 500, -500, image)).toEqual({ x: 100, y: 0, width: 100, height: 50 });
});
