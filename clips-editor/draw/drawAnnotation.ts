/*
 * Paints annotations on a 2D canvas. `drawAnnotation` saves the context, rotates it if necessary,
 * lets `drawByKind` choose the drawing function, and restores the context. So these functions may
 * leave the opacity, clip or font changed. Positions are already in canvas pixels, while stroke
 * widths, font sizes and the radius of a step are multiplied by `scale`. Blurs and magnifiers also
 * read the image through an `ImageFrame`, and a magnifier calls `drawAnnotation` again for the
 * marks that must stay hidden inside it.
 */
import type {
  Annotation,
  Box,
  FreehandAnnotation,
  MagnifierAnnotation,
  Point,
  ShapeAnnotation,
  StepAnnotation,
  TextAnnotation,
} from '../model/annotation';
import { annotationBounds, rotationOf } from '../model/annotationBoxes';
import { defaultStrokeWidth } from '../model/editorDefaults';
import { centreOf } from '../model/geometry';
import { layoutText } from '../model/layoutText';
import { type ImageSource, naturalSize } from './naturalSize';

type Context = CanvasRenderingContext2D;

/** The image behind the annotations, and its position relative to them. Blurs and magnifiers draw a part of it. */
export interface ImageFrame {
  image: ImageSource;
  /**
   * Image pixels per unit of the annotations' coordinates. With 2, a part 10 wide covers 20 image
   * pixels.
   */
  scaleX: number;
  scaleY: number;
  /**
   * Position of the image's left edge in the annotations' coordinates.
   */
  offsetX: number;
  offsetY: number;
  /** All annotations on the image. Some hide a part of it, which a magnifier must not reveal. */
  marks: readonly Annotation[];
}

/**
 * For annotations whose coordinates are the same as the image's pixels.
 */
export const unscaledFrame = (image: ImageSource, marks: readonly Annotation[]): ImageFrame => ({
  image,
  scaleX: 1,
  scaleY: 1,
  offsetX: 0,
  offsetY: 0,
  marks,
});

/** Size of a block in a pixelated area, in display pixels. */
const BLOCK = 10;
/** Texts whose first letter is from a right-to-left script. Text fields with `dir="auto"` use the same rule. */
const RIGHT_TO_LEFT = /^[^\p{L}]*[\p{Script=Hebrew}\p{Script=Arabic}\p{Script=Syriac}\p{Script=Thaana}]/u;
const TRANSLUCENT = 0.35;
/**
 * How many times wider a highlighter stroke is than a pen stroke with the same setting.
 */
const HIGHLIGHT_WIDTHS = 4;

/**
 * A line width of 4 gives 12. Thin lines get at least 8, so that the head stays visible.
 */
export const arrowHeadLength = (lineWidth: number): number => Math.max(8, 3 * lineWidth);

function roundedBox(context: Context, { x, y, width, height }: Box, lineWidth: number, scale: number): void {
  // A quarter of each side is the limit, so that small boxes keep straight edges. With a scale of
  // 1 and a line width of 2, the radius is 4, but in a box 8 high it is 2. `Math.abs` keeps it
  // from being negative if a size is.
  const radius = Math.min(Math.max(4 * scale, 1.5 * lineWidth), Math.abs(width) / 4, Math.abs(height) / 4);
  context.beginPath();
  context.roundRect(x, y, width, height, radius);
}

function ellipse(context: Context, box: Box): void {
  const { x, y } = centreOf(box);
  context.beginPath();
  // The canvas throws an error for a negative radius, so both are at least 1.
  context.ellipse(x, y, Math.max(box.width / 2, 1), Math.max(box.height / 2, 1), 0, 0, 2 * Math.PI);
}

function fillPath(context: Context, colour: string, opacity = 1): void {
  context.globalAlpha = opacity;
  context.fillStyle = colour;
  context.fill();
  // The outline or text that follows must not inherit the opacity of the fill.
  context.globalAlpha = 1;
}

function strokePath(context: Context, colour: string, width: number): void {
  context.strokeStyle = colour;
  context.lineWidth = width;
  context.stroke();
}

/**
 * Puts the lines into one path and strokes it once. Separate strokes would look darker where
 * translucent lines cross.
 */
function strokeLines(context: Context, lines: readonly Point[][], colour: string, width: number): void {
  context.lineCap = 'round';
  context.lineJoin = 'round';
  context.beginPath();
  for (const [first, ...rest] of lines) {
    if (first) context.moveTo(first.x, first.y);
    for (const { x, y } of rest) context.lineTo(x, y);
  }
  strokePath(context, colour, width);
}

function drawArrow(
  context: Context,
  from: Point,
  to: Point,
  colour: string,
  lineWidth: number,
  bothEnds = false,
): void {
  // If both points are the same, this is 0, so the head points to the right.
  const angle = Math.atan2(to.y - from.y, to.x - from.x);
  const length = arrowHeadLength(lineWidth);
  const headAt = (tip: Point, direction: number): Point[] => {
    // Goes back from the tip by `length`, turned by 45° to one side. For an arrow to the right
    // with its tip at 50, 0 and a length of 8, the barbs end at about 44.3, 5.7 and 44.3, -5.7.
    const barb = (turn: number) => ({
      x: tip.x - length * Math.cos(direction + turn),
      y: tip.y - length * Math.sin(direction + turn),
    });
    return [barb(-Math.PI / 4), tip, barb(Math.PI / 4)];
  };
  // The head at the start points the opposite way, so its direction is turned by 180°.
  const tail = bothEnds ? [headAt(from, angle + Math.PI)] : [];
  strokeLines(context, [[from, to], headAt(to, angle), ...tail], colour, lineWidth);
}

function drawFreehandStroke(
  context: Context,
  points: readonly Point[],
  colour: string,
  strokeWidth: number,
  scale: number,
  variant: FreehandAnnotation['variant'] = 'pen',
): void {
  // A single point is not a stroke, so nothing is drawn.
  if (points.length < 2) return;
  const isHighlight = variant === 'highlight';
  // Stays set until `drawAnnotation` restores the context.
  if (isHighlight) context.globalAlpha = TRANSLUCENT;
  strokeLines(context, [[...points]], colour, strokeWidth * (isHighlight ? HIGHLIGHT_WIDTHS : 1) * scale);
}

function drawShape(context: Context, shape: ShapeAnnotation, scale: number): void {
  const width = shape.strokeWidth * scale;
  if (shape.kind === 'circle') ellipse(context, shape);
  else roundedBox(context, shape, width, scale);
  // The fill comes before the outline. Otherwise, it would cover the inner half of the outline,
  // which is centred on the edge.
  if (shape.fillColor) fillPath(context, shape.fillColor, shape.fillOpacity);
  context.lineJoin = 'round';
  strokePath(context, shape.color, width);
}

function drawFramePart(context: Context, frame: ImageFrame, part: Box, target: Box): void {
  const { image, scaleX, scaleY, offsetX, offsetY } = frame;
  // Converts the part to image pixels. With an offset of 10 and a scale of 2, a part at 30 starts
  // at image pixel 40.
  const [left, top] = [(part.x - offsetX) * scaleX, (part.y - offsetY) * scaleY];
  const [width, height] = [part.width * scaleX, part.height * scaleY];
  context.drawImage(image, left, top, width, height, target.x, target.y, target.width, target.height);
}

/** True when an annotation can hide a part of the image. Lines, arrows and unfilled shapes can't. */
export function hidesImage(annotation: Annotation): boolean {
  switch (annotation.kind) {
    case 'blur':
    case 'erase':
    case 'step':
      return true;
    case 'freehand':
      return annotation.variant !== 'highlight';
    case 'rect':
    case 'circle':
    case 'text':
      // A missing opacity counts as 1. A fill with 0.5 still lets the image through, so it doesn't
      // count, but one with 0.6 does.
      return Boolean(annotation.fillColor) && (annotation.fillOpacity ?? 1) > 0.5;
    // Magnifiers end up here too. So a magnifier is not drawn inside another one, and the
    // recursion through `drawMagnifier` ends after one level.
    default:
      return false;
  }
}

function scratchContext(width: number, height: number): CanvasRenderingContext2D | null {
  const canvas = document.createElement('canvas');
  // At least one pixel, because `drawImage` throws an error if its source is a canvas without any
  // pixels.
  canvas.width = Math.max(1, Math.round(width));
  canvas.height = Math.max(1, Math.round(height));
  const context = canvas.getContext('2d');
  if (context) context.imageSmoothingQuality = 'high';
  return context;
}

const wholeOf = ({ canvas }: Context): Box => ({ x: 0, y: 0, width: canvas.width, height: canvas.height });

/**
 * If the box is beside the image, the width or height is negative. For example, a box from 120 to
 * 140 and an image that ends at 100 give a width of -20. Callers must check this.
 */
export function intersectWithImage(box: Box, { image, scaleX, scaleY, offsetX, offsetY }: ImageFrame): Box {
  const size = naturalSize(image);
  const [x, y] = [Math.max(box.x, offsetX), Math.max(box.y, offsetY)];
  const right = Math.min(box.x + box.width, offsetX + size.width / scaleX);
  const bottom = Math.min(box.y + box.height, offsetY + size.height / scaleY);
  return { x, y, width: right - x, height: bottom - y };
}

/**
 * Scales a part of the image down to average colours. Halves the size step by step, because a single step would skip
 * pixels.
 */
export function meanColours(frame: ImageFrame, part: Box, width: number, height: number): HTMLCanvasElement | null {
  // Reducing 200 pixels to 10 is a factor of 20, which gives 4 steps. The first canvas is 160
  // wide, followed by 80, 40, 20 and 10, so no step shrinks by more than half. A factor of up to 2
  // needs no extra step.
  const steps = Math.max(0, Math.ceil(Math.log2(Math.max(part.width / width, part.height / height))) - 1);
  let context = scratchContext(width * 2 ** steps, height * 2 ** steps);
  if (context) drawFramePart(context, frame, part, wholeOf(context));
  for (let step = steps - 1; context && step >= 0; step -= 1) {
    const smaller = scratchContext(width * 2 ** step, height * 2 ** step);
    smaller?.drawImage(context.canvas, 0, 0, smaller.canvas.width, smaller.canvas.height);
    context = smaller;
  }
  return context?.canvas ?? null;
}

function drawBlur(context: Context, box: Box, frame: ImageFrame, scale: number): void {
  // Blurs only the part of the area that is on the image. Otherwise, the blocks at the image's edge would be partly
  // transparent.
  const { x, y, width, height } = intersectWithImage(box, frame);
  // Also covers the negative sizes of an area that lies outside the image.
  if (width < 1 || height < 1) return;
  const block = BLOCK * scale;
  // Averages the colours over at least half of the area's shorter side, so that even a single letter that fills the
  // area becomes unreadable.
  const grain = Math.max(block, Math.min(width, height) / 2);
  // With a scale of 1, an area of 200 by 60 has a grain of 30. That gives 7 by 2 average colours,
  // which are then spread over 20 by 6 blocks.
  const colours = meanColours(frame, { x, y, width, height }, width / grain, height / grain);
  const blocks = scratchContext(width / block, height / block);
  if (!colours || !blocks) return;
  // Enlarging the few averages blends them into each other, but brings back no detail of the
  // image.
  blocks.drawImage(colours, 0, 0, blocks.canvas.width, blocks.canvas.height);
  context.beginPath();
  context.rect(x, y, width, height);
  context.clip();
  // Without smoothing, the blocks keep sharp edges when they are enlarged.
  context.imageSmoothingEnabled = false;
  context.drawImage(blocks.canvas, x, y, width, height);
}

/**
 * Returns the annotations that must be drawn inside a magnifier too. Otherwise, the magnifier would reveal the parts of
 * the image that they hide.
 */
function coversFor(lens: MagnifierAnnotation, marks: readonly Annotation[]): Annotation[] {
  // Compares by identity, so `lens` must be the same object as in `marks`. For a copy, this is -1,
  // and just blurs and erased areas would count.
  const place = marks.indexOf(lens);
  return marks.filter((mark, at) => hidesImage(mark) && (at < place || mark.kind === 'blur' || mark.kind === 'erase'));
}

function drawMagnifier(context: Context, lens: MagnifierAnnotation, frame: ImageFrame, scale: number): void {
  // Below 1, the lens would shrink the image instead of magnifying it.
  const zoom = Math.max(lens.zoom, 1);
  const { x, y } = centreOf(lens);
  const [width, height] = [lens.width / zoom, lens.height / zoom];
  // A lens from 0 to 100 with a zoom of 2 shows the part from 25 to 75.
  const part = { x: x - width / 2, y: y - height / 2, width, height };
  // Needed twice, because drawing the content replaces the current path, and `restore` doesn't
  // bring a path back.
  const outline = () => {
    if (lens.shape === 'circle') ellipse(context, lens);
    else {
      context.beginPath();
      context.rect(lens.x, lens.y, lens.width, lens.height);
    }
  };
  context.save();
  outline();
  context.clip();
  // Together, the three transforms enlarge everything around the centre of the lens, which stays
  // in place.
  context.translate(x, y);
  context.scale(zoom, zoom);
  context.translate(-x, -y);
  // The source and target are the same box here. The transform enlarges it to the size of the
  // lens.
  drawFramePart(context, frame, part, part);
  for (const mark of coversFor(lens, frame.marks)) drawAnnotation(context, mark, frame, scale);
  // Ends the clip and the zoom before the border is drawn. Otherwise, the border would be
  // magnified and its outer half cut off.
  context.restore();
  outline();
  strokePath(context, lens.borderColor, lens.borderWidth * scale);
}

function drawText(context: Context, text: TextAnnotation, scale: number): void {
  const { font, padding, lineHeight, lines, height } = layoutText(text, scale);
  // Uses the height of the laid-out text instead of the stored height, so that the box encloses
  // all lines.
  const box = { ...text, height };
  const border = (box.borderWidth ?? defaultStrokeWidth) * scale;
  roundedBox(context, box, border, scale);
  if (box.fillColor) fillPath(context, box.fillColor, box.fillOpacity);
  context.lineJoin = 'round';
  if (box.borderColor) strokePath(context, box.borderColor, border);
  // The rounded box is still the current path, because filling and stroking don't clear it. So the
  // text is cut off at the box.
  context.clip();
  context.font = font;
  context.textBaseline = 'top';
  context.fillStyle = box.color;
  const isRightToLeft = RIGHT_TO_LEFT.test(box.text);
  // `textAlign` keeps its default `start`, which depends on this direction. So the lines grow away
  // from the start position below.
  context.direction = isRightToLeft ? 'rtl' : 'ltr';
  // In a box from 0 to 200 with a padding of 4, lines start at 196 or 4.
  const start = isRightToLeft ? box.x + box.width - padding : box.x + padding;
  for (const [place, line] of lines.entries()) {
    context.fillText(line, start, box.y + padding + place * lineHeight);
  }
}

function drawStep(context: Context, step: StepAnnotation, scale: number): void {
  const radius = step.radius * scale;
  context.beginPath();
  context.arc(step.x, step.y, radius, 0, 2 * Math.PI);
  fillPath(context, step.color);
  // The number grows with the disc: a radius of 10 gives 11 pixels.
  context.font = `bold ${Math.round(1.1 * radius)}px Inter, Arial, sans-serif`;
  context.textAlign = 'center';
  context.textBaseline = 'middle';
  context.fillStyle = step.fontColor ?? '#ffffff';
  context.fillText(String(step.number), step.x, step.y);
}

function drawCover(context: Context, { x, y, width, height }: Box, colour: string, isHighlight: boolean): void {
  if (isHighlight) {
    // Highlights smaller than a pixel are skipped. Erased areas are filled at any size.
    if (width < 1 || height < 1) return;
    context.globalAlpha = TRANSLUCENT;
    // Multiplying can only darken, so dark text under a highlight stays readable.
    context.globalCompositeOperation = 'multiply';
  }
  context.fillStyle = colour;
  context.fillRect(x, y, width, height);
}

function drawByKind(context: Context, annotation: Annotation, frame: ImageFrame | null, scale: number): void {
  switch (annotation.kind) {
    case 'rect':
    case 'circle':
      drawShape(context, annotation, scale);
      break;
    case 'line':
      strokeLines(context, [[annotation.from, annotation.to]], annotation.color, annotation.strokeWidth * scale);
      break;
    case 'arrow':
    case 'doubleArrow': {
      const { from, to, color, strokeWidth, kind } = annotation;
      drawArrow(context, from, to, color, strokeWidth * scale, kind === 'doubleArrow');
      break;
    }
    case 'freehand': {
      const { points, color, strokeWidth, variant } = annotation;
      drawFreehandStroke(context, points, color, strokeWidth, scale, variant);
      break;
    }
    case 'erase':
    case 'highlight':
      drawCover(context, annotation, annotation.color, annotation.kind === 'highlight');
      break;
    case 'blur':
      if (frame) drawBlur(context, annotation, frame, scale);
      break;
    case 'magnifier':
      if (frame) drawMagnifier(context, annotation, frame, scale);
      break;
    case 'text':
      drawText(context, annotation, scale);
      break;
    case 'step':
      drawStep(context, annotation, scale);
      break;
  }
}

/** `scale` is the number of canvas pixels per display pixel. Without a `frame`, blurs and magnifiers are not drawn. */
export function drawAnnotation(
  context: Context,
  annotation: Annotation,
  frame: ImageFrame | null = null,
  scale = 1,
): void {
  const rotation = rotationOf(annotation);
  context.save();
  if (rotation !== 0) {
    // A text can be higher than its box. So this is the centre of the whole text, not of the box.
    const { x, y } = centreOf(annotationBounds(annotation, scale));
    // Moves the centre to the origin, rotates, and moves it back, so that the annotation turns on
    // the spot.
    context.translate(x, y);
    context.rotate((rotation * Math.PI) / 180);
    context.translate(-x, -y);
  }
  drawByKind(context, annotation, frame, scale);
  // Also undoes what the drawing function left changed. A magnifier relies on this when it draws
  // several marks in a row.
  context.restore();
}
