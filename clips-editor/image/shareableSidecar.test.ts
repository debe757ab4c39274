// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';
import { ANNOTATIONS_FORMAT, type AnnotationsSidecar } from '../../common/annotationsFile';
import type { Annotation } from '../model/annotation';
import { shareableSidecar } from './shareableSidecar';
import { toAnnotationOp } from './useImageDocument';

/**
 * The box is 100 × 40, so the position alone decides what a text overlaps, and the text contains
 * its own ID so that a leak can be traced to one annotation.
 */
const text = (id: string, x: number, y: number): Annotation => ({
  id,
  kind: 'text',
  x,
  y,
  width: 100,
  height: 40,
  text: `words of ${id}`,
  color: '#000',
  fontSize: 10,
});
const arrow = (id: string, x: number, y: number): Annotation => ({
  id,
  kind: 'arrow',
  from: { x, y },
  to: { x: x + 50, y },
  color: '#f00',
  strokeWidth: 2,
});

/**
 * Builds a sidecar of 1000 × 800 pixels and puts the optional crop after the annotations.
 */
const share = (marks: Annotation[], crop?: object) =>
  shareableSidecar({
    format: ANNOTATIONS_FORMAT,
    version: 1,
    createdAt: 'then',
    image: { width: 1000, height: 800, scaleFactor: 1 },
    original: { dataUrl: 'data:image/png;base64,AA' },
    ops: [
      ...marks.map(toAnnotationOp),
      ...(crop ? [{ type: 'crop', id: 'c', rect: crop }] : []),
    ] as AnnotationsSidecar['ops'],
  });

it('a shared image doesn’t contain texts that the user has covered or cut off', async () => {
  // jsdom has no drawing context. This one knows its canvas and text widths, answers every other
  // property with a function that does nothing, and accepts assignments, which would throw in
  // strict mode if the `set` trap returned false.
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockImplementation(function context(this: HTMLCanvasElement) {
    const known = { canvas: this, measureText: (words: string) => ({ width: 5 * words.length }) };
    return new Proxy(known, { get: (own, name) => Reflect.get(own, name) ?? (() => {}), set: () => true }) as never;
  });
  // The new bytes encode to something without "AA", so the data URL shows whether the image was
  // redrawn.
  vi.spyOn(HTMLCanvasElement.prototype, 'toBlob').mockImplementation((give) => give(new Blob(['new'])));
  vi.stubGlobal('createImageBitmap', async () => document.createElement('canvas'));
  const erase: Annotation = { id: 'e', kind: 'erase', x: 300, y: 300, width: 120, height: 20, color: '#fff' };
  // The crop spans x 100 to 900. 'out' starts at 950 and is dropped, 'cut' starts at 20 and sticks
  // out on the left, and 'covered' (y 310 to 350) lies partly under the eraser (y 300 to 320).
  const marks = [arrow('out', 950, 20), text('cut', 20, 300), text('covered', 310, 310), arrow('a', 200, 200)];
  const shared = await share([...marks, erase, text('open', 600, 300)], { x: 100, y: 100, width: 800, height: 600 });
  expect(shared).toMatchObject({
    createdAt: 'then',
    image: { width: 800, height: 600 },
    original: { dataUrl: expect.not.stringContaining('AA') },
    ops: [
      { annotation: { id: 'a', from: { x: 100, y: 100 } } },
      { annotation: { id: 'e', x: 200, y: 200 } },
      { annotation: { id: 'open', x: 500, y: 200 } },
    ],
  });
  // Searches the whole sidecar, because the words could also leak through an annotation that was
  // kept.
  expect(JSON.stringify(shared)).not.toMatch(/words of (cut|covered)/);
  // A partly covered magnifier must be drawn into the shared image. Otherwise, other users could delete the annotation
  // above it and see the covered part.
  const style = { shape: 'circle', zoom: 2, borderColor: '', borderWidth: 1 } as const;
  const lens: Annotation = { id: 'm', kind: 'magnifier', x: 250, y: 250, width: 200, height: 200, ...style };
  expect((await share([lens, erase])).ops).toMatchObject([{ annotation: { id: 'e' } }]);
  // If nothing is hidden, the original image is shared unchanged.
  expect((await share([arrow('a', 1, 1)])).original.dataUrl).toContain('AA');
});
