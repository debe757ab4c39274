// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../../renderer/foundation/testing/pageForTest';
import type { Annotation } from '../model/annotation';
import { type ImageDocument, toAnnotationOp, useImageDocument } from './useImageDocument';

/**
 * Each render stores the newest document here, so the test must read `shown` again after every
 * `act`.
 */
let shown: ImageDocument;
const image = { dataUrl: 'data:image/png;base64,AA', width: 4, height: 3, capturedAt: '' };
function TestEditor() {
  shown = useImageDocument(image, undefined);
  return null;
}

it('undoing a crop restores the annotations, which had become a part of the cropped image', async () => {
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(null);
  // The same size as `image`, so the decoded bitmap becomes the base without being resized and can
  // be compared by identity.
  const taken = { width: 4, height: 3 };
  vi.stubGlobal('createImageBitmap', async () => taken);
  await pageForTest()(<TestEditor />);
  const blur: Annotation = { id: 'b', kind: 'blur', x: 0, y: 0, width: 2, height: 2 };
  await act(async () => shown.change(() => [toAnnotationOp(blur)]));
  const cropped = Object.assign(document.createElement('canvas'), { width: 2, height: 1 });
  // Empties the annotations and swaps the base in a single history step, which is why one undo
  // brings back both.
  await act(async () => shown.replaceBase(cropped));
  expect([shown.ops, shown.base?.source, shown.isDirty]).toEqual([[], cropped, true]);
  await act(async () => shown.undo());
  expect([shown.ops, shown.base?.source]).toEqual([[toAnnotationOp(blur)], taken]);
  // Goes back to the state after loading, which has no annotations and the original base.
  await act(async () => shown.undo());
  expect(shown.isDirty).toBe(false);
  // The first redo restores the blur, the second the cropped base.
  await act(async () => shown.redo());
  await act(async () => shown.redo());
  expect(shown.base).toMatchObject({ width: 2, height: 1, isReplaced: true });
});

it('undo and redo return to the crop tool when they show the frame of a crop again', async () => {
  await pageForTest()(<TestEditor />);
  const rect = { x: 0, y: 0, width: 2, height: 1 };
  await act(async () => shown.change(() => [{ type: 'crop', id: 'c', rect }]));
  // The crop is already in the present state, so neither direction would bring it back.
  expect(shown.restoresCrop).toEqual({ undo: false, redo: false });
  await act(async () => shown.replaceBase(document.createElement('canvas')));
  expect(shown.restoresCrop).toEqual({ undo: true, redo: false });
  await act(async () => shown.undo());
  // The first undo shows the crop frame and the second removes it, so the frame is now the next
  // redo.
  await act(async () => shown.undo());
  expect(shown.restoresCrop).toEqual({ undo: false, redo: true });
});
