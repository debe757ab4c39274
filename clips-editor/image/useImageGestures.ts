/*
 * Turns mouse events on and around the image into edits of the document, depending on the active
 * tool. A press can select and drag annotations, open a marquee, place a step or start a drawing.
 * Drags and marquees follow the pointer through `useWindowDrag`, whereas a drawing lives in the
 * `drawing` state and is fed by the image's own handlers until `finishDrawing` turns it into a
 * crop, a text box or an annotation. Pointer positions are image pixels. Events without such a
 * position are ignored, except that a drawing then ends at its last known point.
 */
import { type MouseEvent, useRef, useState } from 'react';
import { clamp } from '../../common/clamp';
import { cursorAt, hitTestAnnotation, pickAnnotationHandle } from '../draw/hitTest';
import { moveAnnotation, moveAnnotationHandle, rotateByDrag } from '../draw/moveAnnotation';
import type { Annotation, Box, HandleName, Point, TextAnnotation } from '../model/annotation';
import { annotationBounds, boxFromPoints } from '../model/annotationBoxes';
import { defaultTextBox, hitTolerance, rotateOffset, smallestTextBox } from '../model/editorDefaults';
import { centreOf, pointerAngle } from '../model/geometry';
import { isLargeEnough, newAnnotationId, placeCommentLabel } from '../model/newShapes';
import { cursorOfHandle } from '../model/options';
import { dragTools, type EditorTool } from '../model/toolBar';
import { useWindowDrag } from '../useWindowDrag';
import { annotationFromDrag } from './annotationFromDrag';
import { clampCropRect, cropFromPoints, type Size } from './crop';
import type { DrawingSettings } from './useDrawingSettings';
import { annotationsOf, type ImageDocument, mapAnnotations, toAnnotationOp } from './useImageDocument';

interface GestureOptions {
  document: ImageDocument;
  size: Size;
  tool: EditorTool;
  settings: DrawingSettings;
  changeSettings: (changes: Partial<DrawingSettings>) => void;
  selection: readonly string[];
  select: (ids: string[]) => void;
  /** Image pixels per display pixel at 100% zoom. Stroke widths and font sizes are stored in display pixels. */
  markScale: number;
  /**
   * Image pixels per display pixel at the current zoom. Determines how near to an annotation a click must be to select
   * it.
   */
  viewScale: number;
  toImagePoint: (event: { clientX: number; clientY: number }) => Point | null;
  openNewText: (box: Box) => void;
  openText: (annotation: TextAnnotation) => void;
}

interface Marquee {
  start: Point;
  current: Point;
}

/**
 * In image pixels. A marquee counts as a click only if both sides are shorter, so one of 10 × 1
 * still selects.
 */
const SMALLEST_MARQUEE = 3;

/**
 * `slice(2)` drops the leading "0.". Short random numbers are padded: 0.5 is "0.i" in base 36 and
 * gives "i00000".
 */
const newCropId = () => `crop-${Date.now()}-${Math.random().toString(36).slice(2, 8).padEnd(6, '0')}`;

/**
 * Edges count as well: a box that ends at x 10 meets one that starts at x 10.
 */
const meets = (one: Box, other: Box) =>
  one.x <= other.x + other.width &&
  other.x <= one.x + one.width &&
  one.y <= other.y + other.height &&
  other.y <= one.y + one.height;

const isAdditive = (event: MouseEvent) => event.shiftKey || event.metaKey || event.ctrlKey;

/** Handles the mouse for all tools except the pen. */
export function useImageGestures(options: GestureOptions) {
  const { document, size, tool, settings, changeSettings, selection, select, markScale, viewScale, toImagePoint } =
    options;
  const { ops } = document;
  const annotations = annotationsOf(ops);
  // Later annotations are drawn over earlier ones, so a search in this order finds the topmost
  // first.
  const fromTop = annotations.toReversed();
  // Scaled with the zoom so that the reach stays the same on the screen: at a `viewScale` of 2 it
  // covers twice as many image pixels.
  const tolerance = hitTolerance * viewScale;
  const offset = rotateOffset * viewScale;
  // Also undefined if the selected annotation no longer exists, for example after an undo.
  const single = selection.length === 1 ? annotations.find(({ id }) => id === selection[0]) : undefined;

  const { follow, stop } = useWindowDrag();
  const [dragged, setDragged] = useState<HandleName | null>(null);
  const [marquee, setMarquee] = useState<Marquee | null>(null);
  const [drawing, setDrawing] = useState<{ start: Point; end: Point } | null>(null);
  const [preview, setPreview] = useState<Annotation | null>(null);
  const [hoverCursor, setHoverCursor] = useState('crosshair');
  /** Where the user has pressed the mouse button beside the image. Null once the pointer has reached the image. */
  const pressedBeside = useRef<Point | null>(null);

  const add = (annotation: Annotation) => {
    document.change((now) => [...now, toAnnotationOp(annotation)]);
    select([annotation.id]);
  };

  /**
   * Changes annotations while the user drags. `move` receives each annotation as it was before the drag, and how far
   * the pointer has moved since then.
   */
  const dragAnnotations = (
    handle: HandleName,
    taken: readonly Annotation[],
    start: Point,
    move: (annotation: Annotation, point: Point, dx: number, dy: number) => Annotation,
  ) => {
    // Until the pointer has really moved, a press changes nothing. Afterwards even the start
    // position must be applied, or an annotation dragged back there would stop short of it.
    let isMoved = false;
    setDragged(handle);
    follow({
      onMove(event) {
        const point = toImagePoint(event);
        if (!point || (!isMoved && point.x === start.x && point.y === start.y)) return;
        // Must come before the first live change, while the document is still as it was before the
        // drag. It runs once per drag.
        if (!isMoved) document.snapshot();
        isMoved = true;
        // Always calculated from the annotations as they were at the press, because the distances
        // are totals. Moves reported as 5 and then 8 pixels give 8, not 13.
        const moved = new Map(taken.map((one) => [one.id, move(one, point, point.x - start.x, point.y - start.y)]));
        document.changeLive((now) => mapAnnotations(now, [...moved.keys()], (one) => moved.get(one.id) ?? one));
        const [only] = moved.values();
        // Resizing a step also sets the radius of the steps placed after it.
        if (handle !== 'move' && only?.kind === 'step') changeSettings({ stepRadius: only.radius });
      },
      onEnd: () => setDragged(null),
    });
  };
  const dragHandle = (annotation: Annotation, handle: HandleName, start: Point) => {
    // Centre and start angle are fixed at the press, matching the unchanged annotation that `move`
    // receives on each event.
    const centre = centreOf(annotationBounds(annotation, markScale));
    const startAngle = pointerAngle(start, centre);
    dragAnnotations(handle, [annotation], start, (one, point, dx, dy) => {
      if (handle !== 'rotate') return moveAnnotationHandle(one, handle, dx, dy, markScale);
      const rotation = 'rotation' in one && one.rotation ? one.rotation : 0;
      return { ...one, rotation: rotateByDrag(rotation, startAngle, pointerAngle(point, centre)) } as Annotation;
    });
  };

  const startMarquee = (start: Point, kept: readonly string[]) => {
    // Stays null until the pointer moves, so a mere press leaves the selection as `pressToSelect`
    // has set it.
    let box: Box | null = null;
    setMarquee({ start, current: start });
    follow({
      onMove(event) {
        const current = toImagePoint(event);
        if (!current) return;
        box = boxFromPoints(start, current);
        setMarquee({ start, current });
      },
      onEnd() {
        setMarquee(null);
        if (!box || (box.width < SMALLEST_MARQUEE && box.height < SMALLEST_MARQUEE)) return;
        const area = box;
        const met = annotations.filter((one) => meets(annotationBounds(one, markScale), area)).map(({ id }) => id);
        // The set removes duplicates, since an annotation kept from before can also lie in the
        // marquee.
        select([...new Set([...kept, ...met])]);
      },
    });
  };

  const pressToSelect = (event: MouseEvent, point: Point) => {
    const adds = isAdditive(event);
    // A single selected annotation is tested first, so its handles can be grabbed even beneath
    // another annotation. Only here does the press test include the rotate offset; the tests of
    // other annotations pass null.
    const held = single && !adds ? hitTestAnnotation(point, single, tolerance, offset, markScale) : 'none';
    if (single && held !== 'none') {
      event.preventDefault();
      return dragHandle(single, held, point);
    }
    const handleOf = (one: Annotation) => hitTestAnnotation(point, one, tolerance, null, markScale);
    const hit = fromTop.find((one) => handleOf(one) !== 'none');
    if (!hit) {
      // A plain press on an empty spot clears the selection, while one with a modifier key keeps
      // it and lets the marquee add to it.
      const kept = adds ? selection : [];
      select([...kept]);
      return startMarquee(point, kept);
    }
    const isSelected = selection.includes(hit.id);
    if (adds) return select(isSelected ? selection.filter((id) => id !== hit.id) : [...selection, hit.id]);
    // Pressing a member of a larger selection keeps the selection and moves the whole group by the
    // same distance.
    if (isSelected && selection.length > 1) {
      const group = annotations.filter(({ id }) => selection.includes(id));
      return dragAnnotations('move', group, point, (one, _, dx, dy) => moveAnnotation(one, dx, dy));
    }
    select([hit.id]);
    // Passes `hit` itself, because `single` still reflects the old selection until the next
    // render.
    dragHandle(hit, handleOf(hit), point);
  };

  const pick = (point: Point) => {
    for (const annotation of fromTop) {
      const handle = pickAnnotationHandle(point, annotation, tolerance, markScale);
      if (handle !== 'none') return { annotation, handle };
    }
    return null;
  };
  const placeStep = ({ x, y }: Point) => {
    // One more than the highest number: 1, 2 and 5 are followed by 6, so gaps aren't filled. The
    // extra 0 makes the first step 1, as `Math.max` without arguments returns -Infinity.
    const number = 1 + Math.max(0, ...annotations.map((one) => (one.kind === 'step' ? one.number : 0)));
    const { stepRadius: radius, strokeColor: color, fontColor } = settings;
    const step: Annotation = { id: newAnnotationId(), kind: 'step', x, y, number, radius, color, fontColor };
    document.change((now) => [...now, toAnnotationOp(step)]);
  };
  const pressToDraw = (point: Point) => {
    // Handles of existing annotations take precedence, so users can adjust them without leaving
    // the drawing tool.
    const picked = pick(point);
    if (picked) {
      select([picked.annotation.id]);
      return dragHandle(picked.annotation, picked.handle, point);
    }
    select([]);
    if (tool === 'step') placeStep(point);
    else startDrawing(point);
  };
  const startDrawing = (start: Point) => {
    setDrawing({ start, end: start });
    setPreview(null);
  };

  const finishText = (start: Point, end: Point) => {
    const { width, height } = boxFromPoints(start, end);
    // Both sides must reach half of the smallest text box. Smaller drags open no text, so a stray
    // click has no effect.
    const isDrawn =
      width >= (smallestTextBox.width * markScale) / 2 && height >= (smallestTextBox.height * markScale) / 2;
    if (isDrawn) options.openNewText(boxFromPoints(start, end));
  };
  const finishCrop = (start: Point, end: Point) => {
    const drawn = cropFromPoints(start, end, size);
    if (!isLargeEnough(drawn.width, drawn.height)) return;
    const rect = clampCropRect(drawn, size);
    // Removes the previous crop in the same change, so that there is at most one and a single undo
    // brings the old one back.
    document.change((now) => [...now.filter(({ type }) => type !== 'crop'), { type: 'crop', id: newCropId(), rect }]);
  };
  // On an image of 1000 × 800, the point (1012, -4) becomes (1000, 0).
  const toNearestPixel = ({ x, y }: Point) => ({ x: clamp(x, 0, size.width), y: clamp(y, 0, size.height) });
  const finishDrawing = (event: MouseEvent) => {
    // Runs on both mouse up and mouse leave. The first clears `drawing`, so leaving the image
    // later doesn't add the annotation again.
    if (!drawing) return;
    setDrawing(null);
    setPreview(null);
    const { start } = drawing;
    // When the pointer leaves the image, its position is already outside. An arrow would then end without its head.
    const end = toNearestPixel(toImagePoint(event) ?? drawing.end);
    if (tool === 'crop') return finishCrop(start, end);
    if (tool === 'text') return finishText(start, end);
    const annotation = annotationFromDrag(tool, start, end, settings, document.base?.edgeColour ?? '#ffffff');
    if (annotation) add(annotation);
    // A comment consists of two parts: the annotation is added first, then a text box is opened
    // for its label.
    if (!annotation || tool !== 'comment') return;
    const label = { width: defaultTextBox.width * markScale, height: defaultTextBox.height * markScale };
    options.openNewText(placeCommentLabel(start, end, label, size));
  };

  const hover = (point: Point) => {
    if (dragTools.has(tool)) {
      const picked = pick(point);
      setHoverCursor(picked ? cursorOfHandle(picked.handle) : 'crosshair');
    } else setHoverCursor(cursorAt(point, annotations, single?.id ?? null, tolerance, offset, markScale));
  };

  return {
    dragged,
    marquee,
    preview,
    /** The crop being drawn, or null. */
    cropBox: drawing && tool === 'crop' ? cropFromPoints(drawing.start, drawing.end, size) : null,
    cursor: dragged === 'rotate' ? 'grabbing' : tool === 'pen' || tool === 'crop' ? 'crosshair' : hoverCursor,
    // Discards an unfinished drawing without adding it. The inner call is the `stop` of
    // `useWindowDrag`, not this method.
    stop() {
      stop();
      setDrawing(null);
      setPreview(null);
    },
    dragHandle(handle: HandleName, event: MouseEvent) {
      event.preventDefault();
      const point = event.button === 0 && toImagePoint(event);
      if (point && single) dragHandle(single, handle, point);
    },
    /** Called for each press in the area around the image. Users also start there to mark something at the edge. */
    pressBeside(event: MouseEvent) {
      // Presses that bubble up from a child element have another target. They reset
      // `pressedBeside` to null, so only a press that began beside the image can start a drawing
      // on entry.
      const isBeside = event.target === event.currentTarget && event.button === 0 && document.base !== null;
      const point = isBeside ? toImagePoint(event) : null;
      pressedBeside.current = point;
      if (point && tool === 'select') pressToSelect(event, point);
    },
    handlers: {
      onMouseEnter(event: MouseEvent) {
        const start = pressedBeside.current;
        pressedBeside.current = null;
        // `buttons` is 1 only while the main button alone is held, so nothing starts if the user
        // released it outside. Steps are excluded because they are placed by a press, not by a
        // drag.
        if (!start || event.buttons !== 1 || (tool !== 'crop' && (!dragTools.has(tool) || tool === 'step'))) return;
        select([]);
        // A press 20 pixels left of the image starts the drawing at x 0.
        startDrawing(toNearestPixel(start));
      },
      onMouseDown(event: MouseEvent) {
        const point = event.button === 0 && document.base ? toImagePoint(event) : null;
        if (!point) return;
        if (tool === 'select') pressToSelect(event, point);
        else if (tool === 'crop') startDrawing(point);
        else if (dragTools.has(tool)) pressToDraw(point);
      },
      onMouseMove(event: MouseEvent) {
        const point = toImagePoint(event);
        // Drags and marquees already receive their moves through `follow`.
        if (!point || dragged || marquee) return;
        if (drawing) {
          setDrawing({ ...drawing, end: point });
          const edgeColour = document.base?.edgeColour ?? '#ffffff';
          // The crop needs no preview, since `cropBox` is derived from `drawing`.
          if (tool !== 'crop') setPreview(annotationFromDrag(tool, drawing.start, point, settings, edgeColour));
        } else if (tool !== 'crop' && tool !== 'pen') hover(point);
      },
      onMouseUp: finishDrawing,
      onMouseLeave: finishDrawing,
      onDoubleClick(event: MouseEvent) {
        const point = toImagePoint(event);
        if (!point || tool === 'crop') return;
        const isHit = (one: Annotation) => hitTestAnnotation(point, one, tolerance, null, markScale) !== 'none';
        // Looks only at texts, so a double click also opens a text that lies beneath another kind
        // of annotation.
        const text = fromTop.find((one) => one.kind === 'text' && isHit(one));
        // The kind is checked again because `find` doesn't narrow the type for `openText`.
        if (text?.kind === 'text') options.openText(text);
      },
    },
  };
}

export type ImageGestures = ReturnType<typeof useImageGestures>;
