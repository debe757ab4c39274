// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';
import type {
  LineAnnotation,
  MagnifierAnnotation,
  ShapeAnnotation,
  StepAnnotation,
  TextAnnotation,
} from '../model/annotation';
import { annotationBounds } from '../model/annotationBoxes';
import { wrapText } from '../model/wrapText';
import { drawAnnotation, unscaledFrame } from './drawAnnotation';
import { cursorAt, hitTestAnnotation, pickAnnotationHandle } from './hitTest';
import { moveAnnotationHandle, rotateByDrag } from './moveAnnotation';

const stroke = { color: '#f00', strokeWidth: 2 };
/**
 * Has no fill, and reaches from 10 to 110 in both directions.
 */
const frame: ShapeAnnotation = { id: 'r', kind: 'rect', x: 10, y: 10, width: 100, height: 100, ...stroke };
const line: LineAnnotation = { id: 'l', kind: 'line', from: { x: 0, y: 0 }, to: { x: 50, y: 0 }, ...stroke };
const step: StepAnnotation = { id: 's', kind: 'step', x: 50, y: 50, number: 1, radius: 10, color: '#f00' };

// The columns are the place, x, y, the result while a drawing tool is active, and the result with
// the selection tool.
it.each([
  ['in the middle of an unfilled rectangle', 60, 60, 'none', 'move'],
  ['on the outline of a rectangle', 35, 12, 'move', 'move'],
  ['on a handle of a rectangle', 12, 60, 'w', 'w'],
  ['outside a rectangle', 130, 60, 'none', 'none'],
])(
  'recognises a click %s, both with a drawing tool and with the selection tool',
  (_, x, y, whileDrawing, whileSelecting) => {
    expect(pickAnnotationHandle({ x, y }, frame, 4)).toBe(whileDrawing);
    expect(hitTestAnnotation({ x, y }, frame, 4)).toBe(whileSelecting);
  },
);

it('a click selects a line at any point, and a rotated box at its displayed position', () => {
  // The clicks are 1 pixel beside the line. The one at 60 is 10 pixels past the head, so it
  // misses.
  expect(['tail', 'move', 'none', 'head']).toEqual([1, 25, 60, 49].map((x) => hitTestAnnotation({ x, y: 1 }, line, 4)));
  // This line is half a pixel long. A click 5.5 pixels past its end must miss it.
  const dot = { ...line, to: { x: 0.5, y: 0 } };
  expect(hitTestAnnotation({ x: 6, y: 0 }, dot, 4)).toBe('none');
  const turned = { ...frame, width: 200, height: 20, rotation: 90 };
  // This wide box is rotated by 90°, so it is displayed as a tall, narrow box with its centre at 110, 20.
  expect(hitTestAnnotation({ x: 110, y: 100 }, turned, 4)).toBe('move');
  // This point would be inside the box if it weren't rotated.
  expect(hitTestAnnotation({ x: 180, y: 20 }, turned, 4)).toBe('none');
  // Rotation by 90° turns the top edge to the right, at x = 120. A knob 30 pixels from it is at
  // 150.
  expect(hitTestAnnotation({ x: 150, y: 20 }, turned, 4, 30)).toBe('rotate');
  expect(cursorAt({ x: 60, y: 60 }, [frame], null, 4, 30)).toBe('move');
  // This time the frame is selected, so its left handle decides the cursor.
  expect(cursorAt({ x: 10, y: 60 }, [frame], 'r', 4, 30)).toBe('ew-resize');
});

it('dragging a handle moves only that edge of a box, but resizes a numbered disc around its centre', () => {
  // The box reaches from 10 to 30. Moving its left edge by 30 would push it past the right edge,
  // so it stops at a width of 4, and the right edge stays at 30.
  expect(moveAnnotationHandle({ ...frame, width: 20 }, 'w', 30, 0)).toMatchObject({ x: 26, width: 4 });
  expect(moveAnnotationHandle(frame, 'se', 5, 6)).toMatchObject({ x: 10, y: 10, width: 105, height: 106 });
  // The radius grows by the mean of 4 and 8, so from 10 to 16.
  expect(moveAnnotationHandle(step, 'se', 4, 8).radius).toBe(16);
  // The radius is in display pixels, but the drag is in canvas pixels. With 2 canvas pixels per display pixel, the
  // radius grows only half as much.
  expect(moveAnnotationHandle(step, 'se', 4, 8, 2).radius).toBe(13);
  // Dragging the top handle down by 20 would use up the whole radius of 10, so it stops at 6.
  expect(moveAnnotationHandle(step, 'n', 0, 20).radius).toBe(6);
  expect(moveAnnotationHandle(line, 'head', 5, 5)).toMatchObject({ from: line.from, to: { x: 55, y: 5 } });
  // 350° and 20° add up to 370°, which is the same as 10°.
  expect(rotateByDrag(350, 0, 20)).toBe(10);
});

it('wraps text at spaces, after hyphens and between Japanese characters, and splits other words only if they are wider than the box', () => {
  // Measures a text by its `length`, so a limit is a number of UTF-16 units. An emoji like the one
  // below counts as 2.
  const wrap = (text: string, limit: number) => wrapText(text, limit, (part) => part.length);
  expect(wrap('one two three', 7)).toEqual(['one two', 'three']);
  // Two emojis fill the limit of 4. The split must not cut an emoji in half.
  expect(wrap('a 🙂🙂🙂 b', 4)).toEqual(['a', '🙂🙂', '🙂 b']);
  expect(wrap('', 4)).toEqual(['']);
  expect(wrap('a\n\nb', 4)).toEqual(['a', '', 'b']);
  expect(wrap('abc', 1)).toEqual(['a', 'b', 'c']);
  expect(wrap('well-known 10-20', 6)).toEqual(['well-', 'known', '10-20']);
  // す would still fit on the second line, but then the next line would begin with the full stop.
  expect(wrap('今日は、晴れです。', 4)).toEqual(['今日は、', '晴れで', 'す。']);
});

it('a text box is at least as high as its text, and resizing starts from this height', () => {
  const text: TextAnnotation = {
    id: 't',
    kind: 'text',
    x: 0,
    y: 0,
    width: 200,
    height: 20,
    color: '',
    fontSize: 10,
    text: 'a\nb\nc',
  };
  // Three lines of 13 and a padding of 4 at the top and bottom give 47, more than the stored 20.
  expect(annotationBounds(text).height).toBe(3 * 13 + 2 * 4);
  expect(annotationBounds(text, 2).height).toBe(3 * 26 + 2 * 7);
  expect(annotationBounds({ ...text, height: 300 }).height).toBe(300);
  // 47 + 5, not 20 + 5.
  expect(moveAnnotationHandle(text, 's', 0, 5).height).toBe(52);
  // Changing the width leaves the stored height alone, although the text is displayed higher.
  expect(moveAnnotationHandle(text, 'e', 5, 0)).toMatchObject({ width: 205, height: 20 });
  // The box grows with its text, so the text must rotate around the centre of the larger box.
  const translate = vi.fn();
  // Methods other than the spy become empty functions, so the drawing code runs without a real
  // canvas.
  const context = new Proxy({ translate }, { get: (known, name) => Reflect.get(known, name) ?? (() => {}) });
  drawAnnotation(context as unknown as CanvasRenderingContext2D, { ...text, rotation: 90 });
  expect(translate).toHaveBeenCalledWith(100, 47 / 2);
});

it('a magnifier never shows an erased part of the image, even if the part was erased after the magnifier was added', () => {
  const box = { x: 0, y: 0, width: 100, height: 100 };
  const style = { shape: 'circle', zoom: 2, borderColor: '', borderWidth: 1 } as const;
  const lens: MagnifierAnnotation = { id: 'm', kind: 'magnifier', ...box, ...style };
  const erased = { id: 'e', kind: 'erase', x: 40, y: 40, width: 20, height: 20, color: '' } as const;
  const fillRect = vi.fn();
  const context = new Proxy({ fillRect }, { get: (known, name) => Reflect.get(known, name) ?? (() => {}) });
  // The erased area comes after the magnifier in the list, as if it had been added later.
  const frame = unscaledFrame(document.createElement('canvas'), [lens, erased]);
  drawAnnotation(context as unknown as CanvasRenderingContext2D, lens, frame);
  // These are the unscaled coordinates of the erased area, because the magnification is in the
  // context's transform.
  expect(fillRect).toHaveBeenCalledWith(40, 40, 20, 20);
});
