import type { Annotation, Box } from '../model/annotation';
import { boxAround, cornersOf, overlap } from '../model/geometry';
import { drawAnnotation, unscaledFrame } from './drawAnnotation';
import { drawnBounds } from './drawnBounds';
import type { ImageSource } from './naturalSize';

/** An image with its annotations, the lowest first. */
export interface ImageScene {
  image: ImageSource;
  width: number;
  height: number;
  /** Canvas pixels per display pixel. */
  scale: number;
  annotations: readonly Annotation[];
}

/** Returns the area that differs between two scenes, in whole pixels. Null when they are equal. */
function changedPart(scene: ImageScene, last: ImageScene | null): Box | null {
  const { width, height, scale, image } = scene;
  const whole = { x: 0, y: 0, width, height };
  if (!last || last.image !== image || last.scale !== scale) return whole;
  if (last.width !== width || last.height !== height) return whole;
  const [now, before] = [new Set(scene.annotations), new Set(last.annotations)];
  const changed = [...now].filter((one) => !before.has(one)).concat([...before].filter((one) => !now.has(one)));
  if (changed.length === 0) return null;
  const boundsOf = (annotation: Annotation) => drawnBounds(annotation, scale);
  // When an annotation beneath a magnifier changes, the magnifier must be redrawn too.
  const lenses = scene.annotations.filter(
    (one) => one.kind === 'magnifier' && changed.some((other) => overlap(boundsOf(one), boundsOf(other))),
  );
  const part = boxAround([...changed, ...lenses].flatMap((annotation) => cornersOf(boundsOf(annotation))));
  const [left, top] = [Math.max(0, Math.floor(part.x)), Math.max(0, Math.floor(part.y))];
  const right = Math.min(width, Math.ceil(part.x + part.width));
  const bottom = Math.min(height, Math.ceil(part.y + part.height));
  return right > left && bottom > top ? { x: left, y: top, width: right - left, height: bottom - top } : null;
}

/**
 * Draws a scene on a canvas that still shows the scene `last`. Redraws only the changed area, so that dragging is
 * smooth on large images.
 */
export function drawScene(canvas: HTMLCanvasElement, scene: ImageScene, last: ImageScene | null): void {
  const part = changedPart(scene, last);
  const context = part && canvas.getContext('2d');
  if (!context) return;
  const { image, width, height, scale, annotations } = scene;
  if (canvas.width !== width) canvas.width = width;
  if (canvas.height !== height) canvas.height = height;
  const frame = unscaledFrame(image, annotations);
  context.save();
  context.beginPath();
  context.rect(part.x, part.y, part.width, part.height);
  context.clip();
  context.clearRect(part.x, part.y, part.width, part.height);
  context.drawImage(image, 0, 0, width, height);
  for (const annotation of annotations) {
    if (overlap(drawnBounds(annotation, scale), part)) drawAnnotation(context, annotation, frame, scale);
  }
  context.restore();
}
