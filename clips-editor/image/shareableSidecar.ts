import type { AnnotationsSidecar } from '../../common/annotationsFile';
import {
  drawAnnotation,
  hidesImage,
  type ImageFrame,
  intersectWithImage,
  meanColours,
  unscaledFrame,
} from '../draw/drawAnnotation';
import { drawnBounds } from '../draw/drawnBounds';
import { moveAnnotation } from '../draw/moveAnnotation';
import type { Annotation, Box } from '../model/annotation';
import { markScaleOf, overlap } from '../model/geometry';
import { readAnnotationOps } from '../model/readAnnotationOps';
import { cropSourceRect, type Size } from './crop';
import { decodeDataUrl } from './decodeDataUrl';
import { canvasToDataUrl, cropCanvas } from './exportPicture';
import { annotationsOf, cropOf, toAnnotationOp } from './useImageDocument';

/** True for annotations such as texts, which must stay secret when the user covers them. */
const hasContent = ({ kind }: Annotation) => kind === 'text' || kind === 'freehand' || kind === 'magnifier';

const liesIn = (box: Box, area: Box) =>
  box.x >= area.x &&
  box.y >= area.y &&
  box.x + box.width <= area.x + area.width &&
  box.y + box.height <= area.y + area.height;

/**
 * Returns the texts, freehand lines and magnifiers that are at least partly covered or cropped, and all annotations
 * beneath them. They must be drawn into the shared image, so that other users can't uncover them.
 */
function halfHidden(marks: readonly Annotation[], boundsOf: (mark: Annotation) => Box, cut?: Box): Set<Annotation> {
  const found = new Set<Annotation>();
  for (const [place, mark] of [...marks.entries()].reverse()) {
    const bounds = boundsOf(mark);
    const isCovered = marks
      .slice(place + 1)
      .some(
        (later) => (found.has(later) || (hasContent(mark) && hidesImage(later))) && overlap(bounds, boundsOf(later)),
      );
    if (isCovered || (cut && hasContent(mark) && !liesIn(bounds, cut))) found.add(mark);
  }
  return found;
}

function newLayer({ width, height }: Size): CanvasRenderingContext2D {
  const context = Object.assign(document.createElement('canvas'), { width, height }).getContext('2d');
  if (!context) throw new Error('The picture could not be drawn');
  return context;
}

/**
 * Paints over the image beneath an annotation in a single colour. Other users who delete the annotation from the shared
 * image then don't see what was hidden.
 */
function paintBeneath(context: CanvasRenderingContext2D, mark: Annotation, frame: ImageFrame, scale: number): void {
  const part = intersectWithImage(drawnBounds(mark, scale), frame);
  const { x, y, width, height } = part;
  const mean = width < 1 || height < 1 ? null : meanColours(frame, part, 1, 1);
  if (!mean) return;
  const layer = newLayer({ width: Math.ceil(width), height: Math.ceil(height) });
  layer.translate(-x, -y);
  drawAnnotation(layer, 'fillOpacity' in mark ? { ...mark, fillOpacity: 1 } : mark, frame, scale);
  layer.globalCompositeOperation = 'source-in';
  layer.drawImage(mean, x, y, layer.canvas.width, layer.canvas.height);
  context.drawImage(layer.canvas, x, y);
}

/**
 * Returns the data with which other users can edit a shared image. They can move and delete annotations. But texts,
 * freehand lines and parts of the image stay hidden if they were cropped, or covered by an annotation for which
 * `hidesImage` is true.
 */
export async function shareableSidecar(sidecar: AnnotationsSidecar): Promise<AnnotationsSidecar> {
  const { image, original } = sidecar;
  const ops = readAnnotationOps(sidecar.ops);
  const marks = annotationsOf(ops);
  const crop = cropOf(ops);
  if (!crop && !marks.some(hidesImage)) return sidecar;

  const size = { width: image.width, height: image.height };
  const scale = markScaleOf(image, devicePixelRatio);
  const boundsOf = (mark: Annotation) => drawnBounds(mark, scale);
  const cut = crop && cropSourceRect(crop.rect, size);
  const burnt = halfHidden(marks, boundsOf, cut);
  const kept = marks.filter((mark) => !burnt.has(mark) && (!cut || overlap(boundsOf(mark), cut)));

  const decoded = await decodeDataUrl(original.dataUrl);
  const fits = decoded.width === size.width && decoded.height === size.height;
  const taken = fits
    ? decoded
    : await createImageBitmap(decoded, { resizeWidth: size.width, resizeHeight: size.height });
  const frame = unscaledFrame(taken, marks);
  const context = newLayer(size);
  context.drawImage(taken, 0, 0);
  for (const mark of marks) {
    if (burnt.has(mark) || mark.kind === 'blur') drawAnnotation(context, mark, frame, scale);
    else if (kept.includes(mark) && hidesImage(mark)) paintBeneath(context, mark, frame, scale);
  }

  const { x, y, width, height } = cut ?? { x: 0, y: 0, ...size };
  return {
    ...sidecar,
    // Without the scale, the annotations would change their sizes with the size of the cropped image.
    image: { ...image, width, height, scaleFactor: scale },
    original: { dataUrl: await canvasToDataUrl(cut ? cropCanvas(context.canvas, cut) : context.canvas) },
    ops: kept.map((mark) => toAnnotationOp(moveAnnotation(mark, -x, -y))) as AnnotationsSidecar['ops'],
  };
}
