import { ANNOTATIONS_FORMAT, type AnnotationsSidecar } from '../../common/annotationsFile';
import type { CapturedImage } from '../../common/captureRecords';
import type { AnnotationOp } from '../model/annotation';
import { canvasToDataUrl } from './exportPicture';
import type { BaseImage } from './useImageDocument';

/**
 * Returns the data that keeps a saved image editable. Null when the image has neither annotations nor an unapplied
 * crop.
 */
export async function buildSidecar(
  image: CapturedImage,
  { source, width, height }: BaseImage,
  ops: readonly AnnotationOp[],
): Promise<AnnotationsSidecar | null> {
  if (ops.length === 0) return null;
  // If the user has applied a crop, the image differs from the original capture and must be encoded again.
  const dataUrl = source instanceof HTMLCanvasElement ? await canvasToDataUrl(source) : image.dataUrl;
  const { scaleFactor } = image;
  return {
    format: ANNOTATIONS_FORMAT,
    version: 1,
    createdAt: new Date().toISOString(),
    image: { width, height, ...(scaleFactor && { scaleFactor }) },
    original: { dataUrl },
    ops: ops.map((op) => (op.type === 'crop' ? { ...op } : { ...op, annotation: { ...op.annotation } })),
  };
}
