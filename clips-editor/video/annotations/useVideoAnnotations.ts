/*
 * Turns mouse and keyboard input over a video into changes of its annotation list. A press is
 * hit-tested first: on an annotation it selects and starts `transform`, on empty space it starts
 * `draw` or, with the select tool, a marquee. These three pass their move and end callbacks to
 * `follow`. The list belongs to the caller and is changed only through `steps`, while tool, style,
 * selection and drag state live here. Text input is delegated to `useTypedText`, which gets
 * `remove` from here and whose other results are passed on to the caller.
 */
import { type MouseEvent, type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react';
import { clamp } from '../../../common/clamp';
import { cursorAt, hitTestAnnotation, pickAnnotationHandle } from '../../draw/hitTest';
import { rotateByDrag } from '../../draw/moveAnnotation';
import { sampleEdgeColour } from '../../draw/sampleEdgeColour';
import { isTypingIn } from '../../isTypingIn';
import type { HandleName, Point } from '../../model/annotation';
import { annotationBounds } from '../../model/annotationBoxes';
import { hitTolerance, rotateOffset, smallestStepRadius } from '../../model/editorDefaults';
import { boxAround, centreOf, pointerAngle } from '../../model/geometry';
import { placeCommentLabel } from '../../model/newShapes';
import type { EditorTool } from '../../model/toolBar';
import type { EditHistoryActions } from '../../model/useEditHistory';
import { useWindowDrag } from '../../useWindowDrag';
import { extendAnnotation, finished } from './extendAnnotation';
import { defaultVideoStyle, newVideoAnnotation, textStyleOf, type VideoStyle } from './newVideoAnnotation';
import { useTypedText } from './useTypedText';
import {
  annotationShapes,
  isVisibleAt,
  labelIdOf,
  normalizeBox,
  replaceAnnotation,
  transformAnnotation,
  type VideoAnnotation,
} from './videoAnnotations';

export interface Size {
  width: number;
  height: number;
}

interface LayerOptions {
  isActive: boolean;
  records: VideoAnnotation[];
  steps: EditHistoryActions<VideoAnnotation[]>;
  time: number;
  /** Length of the video in seconds. 0 until it is known. */
  duration: number;
  /** End of the last part that isn't removed, in seconds of the original video. */
  clipEnd: number;
  container: RefObject<HTMLElement | null>;
  containerSize: Size | null;
  player: RefObject<HTMLVideoElement | null>;
}

interface Marquee {
  start: Point;
  current: Point;
}

/**
 * Stands in while the container hasn't been measured. With infinite limits, clamping a point only
 * keeps it from going below 0.
 */
const UNKNOWN_SIZE = { width: Number.POSITIVE_INFINITY, height: Number.POSITIVE_INFINITY };
const COMMENT_LABEL = { width: 180, height: 56 };
const SMALLEST_MARQUEE = 3;
/**
 * Minimum time in seconds for which a new annotation is visible. If the user draws it at the end of the video, it starts
 * earlier.
 */
const SHORTEST_TIME = 2;

/** Manages drawing on a video: tools, selection, drags and text input. */
export function useVideoAnnotations(options: LayerOptions) {
  const { isActive, records, steps, time, duration, clipEnd, container, containerSize, player } = options;
  const [tool, setTool] = useState<EditorTool>('arrow');
  const hasChosenTool = useRef(false);
  const [style, setStyle] = useState<VideoStyle>(defaultVideoStyle);
  const [selection, select] = useState<string[]>([]);
  const [gesture, setGesture] = useState<'draw' | HandleName | null>(null);
  const [marquee, setMarquee] = useState<Marquee | null>(null);
  const [cursor, setCursor] = useState('default');
  const { follow, stop } = useWindowDrag();

  const changeStyle = (changes: Partial<VideoStyle>) => setStyle((now) => ({ ...now, ...changes }));
  const visible = records.filter((record) => isVisibleAt(record, time));
  // Looks the IDs up in the current list, because an undo can take away an annotation whose ID is
  // still in `selection`.
  const selected = records.filter(({ id }) => selection.includes(id));
  const single = selected.length === 1 ? selected[0] : undefined;

  // `useTypedText` passes its own `change` when a removal has to apply to the whole undo history.
  const remove = (ids: readonly string[], change = steps.change) => {
    // Returns the same array if none of the IDs exists, so that the caller can recognise that
    // nothing changed.
    change((now) => (now.some(({ id }) => ids.includes(id)) ? now.filter(({ id }) => !ids.includes(id)) : now));
    select((now) => now.filter((id) => !ids.includes(id)));
  };
  const { width: videoWidth, height: videoHeight } = containerSize ?? UNKNOWN_SIZE;
  const { typeIn, typed, ...typing } = useTypedText(records, videoHeight, steps, remove);

  // Annotations are stored in pixels of the container, the same unit as `toPoint` returns, so hit
  // tests need no scaling.
  const shapesOf = (record: VideoAnnotation) => annotationShapes(record, 1, 1);

  const toPoint = ({ clientX, clientY }: { clientX: number; clientY: number }): Point | null => {
    const around = container.current?.getBoundingClientRect();
    return around ? { x: clientX - around.left, y: clientY - around.top } : null;
  };

  // The pen never hits anything, so a stroke can start on top of an existing annotation. The
  // rotation handle can be hit only with the select tool and on an annotation that is already
  // selected.
  const hitTest = (point: Point, record: VideoAnnotation, as: EditorTool): HandleName => {
    const [shape] = shapesOf(record);
    if (!shape || as === 'pen') return 'none';
    if (as !== 'select') return pickAnnotationHandle(point, shape, hitTolerance);
    return hitTestAnnotation(point, shape, hitTolerance, selection.includes(record.id) ? rotateOffset : null);
  };
  const hitAt = (point: Point, as: EditorTool) => {
    // Goes backwards through the list, so where annotations overlap, the one added last is hit.
    for (const record of visible.toReversed()) {
      const handle = hitTest(point, record, as);
      if (handle !== 'none') return { record, handle };
    }
    return null;
  };

  // Drags one or more annotations by a handle. `taken` keeps their state from the press, and each
  // move applies the whole distance from `start` to it. So rounding or clamping in one move
  // doesn't add up in the next.
  const transform = (handle: HandleName, taken: readonly VideoAnnotation[], start: Point) => {
    const [first] = taken;
    if (!first) return;
    const [shape] = shapesOf(first);
    const centre = centreOf(shape ? annotationBounds(shape) : normalizeBox(first));
    const startAngle = pointerAngle(start, centre);
    // Only a single moved annotation is kept inside the video here. Clamping the members of a
    // group one by one would change the distances between them.
    const bounds = handle === 'move' && taken.length === 1 ? containerSize : null;
    let last = first;
    let isMoved = false;
    setGesture(handle);
    follow({
      onMove(event) {
        const point = toPoint(event);
        // A press without movement must not create an undo step. Once the drag has begun, a return
        // to the start point still counts, as it has to put the annotation back.
        if (!point || (!isMoved && point.x === start.x && point.y === start.y)) return;
        if (!isMoved) steps.snapshot();
        isMoved = true;
        const moved = taken.map((record) => {
          if (handle !== 'rotate')
            return transformAnnotation(record, handle, point.x - start.x, point.y - start.y, bounds);
          return { ...record, rotation: rotateByDrag(record.rotation, startAngle, pointerAngle(point, centre)) };
        });
        last = moved[0] ?? last;
        // Replaces by ID in the current list instead of writing back an old one, so other
        // annotations keep their latest state.
        steps.changeLive((now) => moved.reduce(replaceAnnotation, now));
      },
      onEnd() {
        setGesture(null);
        // A disc resized by a handle sets the size of the next new discs. A box of 50 by 40 gives
        // a radius of 20, unless the smallest radius is larger.
        if (last.type !== 'step' || handle === 'move') return;
        const radius = Math.min(Math.abs(last.width), Math.abs(last.height)) / 2;
        changeStyle({ stepRadius: Math.max(smallestStepRadius, radius) });
      },
    });
  };

  const startMarquee = (start: Point, kept: readonly string[]) => {
    let current = start;
    setMarquee({ start, current });
    follow({
      onMove(event) {
        // Keeps the last known point if the container is gone.
        current = toPoint(event) ?? current;
        setMarquee({ start, current });
      },
      onEnd() {
        setMarquee(null);
        const area = boxAround([start, current]);
        // Under 3 pixels in both directions counts as a click and leaves the selection as the
        // press set it. A flat marquee of 10 by 1 still selects.
        if (area.width < SMALLEST_MARQUEE && area.height < SMALLEST_MARQUEE) return;
        const met = visible.filter((record) => {
          const { x, y, width, height } = normalizeBox(record);
          // Two ranges overlap if each starts before the other ends. Partial overlap is enough,
          // but touching edges don't count. The box must be normalized first, because lines can
          // have a negative size.
          const across = x < area.x + area.width && area.x < x + width;
          return across && y < area.y + area.height && area.y < y + height;
        });
        // An annotation that was kept with Shift and is also met by the marquee must appear only
        // once.
        select([...new Set([...kept, ...met.map(({ id }) => id)])]);
      },
    });
  };

  // Adds the text of a comment next to its finished arrow and starts typing. It takes no snapshot
  // of its own, so that arrow and text belong to the same undo step.
  const addCommentLabel = (arrow: VideoAnnotation) => {
    const { startTime, endTime, x, y, width, height } = arrow;
    const area = containerSize ?? COMMENT_LABEL;
    const box = placeCommentLabel({ x, y }, { x: x + width, y: y + height }, COMMENT_LABEL, area);
    const label: VideoAnnotation = {
      id: labelIdOf(arrow),
      type: 'text',
      startTime,
      endTime,
      ...box,
      color: style.strokeColor,
      strokeWidth: style.strokeWidth,
      fontSize: style.fontSize,
      rotation: 0,
      ...textStyleOf(style),
    };
    steps.changeLive((now) => [...now, label]);
    select([label.id]);
    typeIn(label.id);
  };

  const clampToVideo = ({ x, y }: Point): Point => ({ x: clamp(x, 0, videoWidth), y: clamp(y, 0, videoHeight) });

  const draw = (start: Point) => {
    const edgeColour = () => (player.current ? sampleEdgeColour(player.current) : '#ffffff');
    // With a clip end of 10, drawing at 9.5 gives a start of 8. A clip shorter than two seconds
    // gives 0.
    const startTime = Math.max(0, Math.min(time, clipEnd - SHORTEST_TIME));
    let record = newVideoAnnotation({ tool, point: start, time: startTime, duration, style, records, edgeColour });
    // The snapshot must come before the annotation is added, so that the undo step holds the list
    // without it.
    steps.snapshot();
    steps.changeLive((now) => [...now, record]);
    select([record.id]);
    // A disc already has its size and number, so it needs no drag.
    if (tool === 'step') return;
    setGesture('draw');
    follow({
      onMove(event) {
        // The browser combines all pointer movements of a frame into one event. A smooth line needs each of them.
        const moves = event.getCoalescedEvents?.() ?? [];
        const points = (moves.length > 0 ? moves : [event]).map(toPoint).filter((point) => point !== null);
        // Shapes end at the edge of the video. Beyond it, an arrow would lose its head.
        const isShape = record.type !== 'freehand' && record.type !== 'text';
        // Extends the result of the previous move, because a freehand line collects its points
        // from move to move.
        record = extendAnnotation(record, start, isShape ? points.map(clampToVideo) : points);
        steps.changeLive((now) => replaceAnnotation(now, record));
      },
      onEnd() {
        setGesture(null);
        const drawn = finished(record);
        // Moves a text box into the video. If the box ended at the edge instead, it could be too small for its text.
        const kept = drawn?.type === 'text' ? transformAnnotation(drawn, 'move', 0, 0, containerSize) : drawn;
        // Too small to keep, such as after a mere click. The step taken at the press must go too,
        // or the history would hold a step for nothing.
        if (!kept) {
          steps.dropStep();
          return select([]);
        }
        steps.changeLive((now) => replaceAnnotation(now, kept));
        if (kept.type === 'text') typeIn(kept.id);
        if (tool === 'comment') addCommentLabel(kept);
      },
    });
  };

  // Ignores presses while a text is being typed, so that they don't begin a new drawing.
  const press = (event: MouseEvent) => {
    const point = isActive && event.button === 0 && !typed ? toPoint(event) : null;
    if (!point) return;
    event.preventDefault();
    const hit = hitAt(point, tool);
    if (!hit) {
      const kept = tool === 'select' && event.shiftKey ? selection : [];
      select([...kept]);
      return tool === 'select' ? startMarquee(point, kept) : draw(point);
    }
    const { record, handle } = hit;
    const isSelected = selection.includes(record.id);
    // Shift toggles the annotation in the selection and never starts a drag.
    if (event.shiftKey)
      return select(isSelected ? selection.filter((id) => id !== record.id) : [...selection, record.id]);
    // A selected group moves as a whole. Any other handle changes only the annotation under the
    // pointer.
    if (isSelected && selected.length > 1 && handle === 'move') return transform('move', selected, point);
    if (!isSelected) select([record.id]);
    transform(handle, [record], point);
  };

  // As an effect event, it reads the current selection and state although the listener below is
  // registered only once.
  const deleteSelection = useEffectEvent((event: KeyboardEvent) => {
    const isDelete = event.key === 'Delete' || event.key === 'Backspace';
    // In a text field, Delete and Backspace must edit the text, not remove the annotation.
    if (!isDelete || !isActive || selected.length === 0 || isTypingIn(event.target)) return;
    event.preventDefault();
    // Ends a running drag first, so that it doesn't go on with annotations that are about to be
    // removed.
    stop();
    remove(selection);
  });
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => deleteSelection(event);
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  }, []);

  return {
    tool,
    style,
    changeStyle,
    selection,
    selected,
    single,
    visible,
    typed,
    marquee,
    isDragging: gesture !== null || marquee !== null,
    isDrawing: gesture === 'draw',
    cursor: isActive ? (gesture === 'rotate' ? 'grabbing' : tool === 'pen' ? 'crosshair' : cursor) : 'default',
    select,
    remove,
    selectTool(next: EditorTool) {
      // The first click on "Arrow", which is active from the start, must not turn it off.
      setTool(next === tool && hasChosenTool.current ? 'select' : next);
      hasChosenTool.current = true;
      select([]);
    },
    /** Ends any drag, selection and text input. */
    leave() {
      stop();
      select([]);
      typeIn(null);
    },
    // Starts a drag from a handle that the caller already knows, without a hit test. Needs exactly
    // one selected annotation.
    dragHandle(handle: HandleName, event: MouseEvent) {
      const point = event.button === 0 && toPoint(event);
      if (!point || !single) return;
      event.preventDefault();
      transform(handle, [single], point);
    },
    ...typing,
    handlers: {
      onMouseDown: press,
      onMouseMove(event: MouseEvent) {
        // The cursor stays as it is during a drag, even when the pointer crosses other
        // annotations.
        const point = isActive && !gesture && !marquee ? toPoint(event) : null;
        if (point)
          setCursor(cursorAt(point, visible.flatMap(shapesOf), single?.id ?? null, hitTolerance, rotateOffset));
      },
      onMouseLeave: () => gesture || setCursor('default'),
      onDoubleClick(event: MouseEvent) {
        const point = isActive ? toPoint(event) : null;
        // Tests as the select tool whatever tool is active, so a text can be opened for editing
        // even with the pen.
        const hit = point && hitAt(point, 'select');
        if (hit?.record.type !== 'text') return;
        select([hit.record.id]);
        typeIn(hit.record.id);
      },
    },
  };
}

export type VideoAnnotationLayer = ReturnType<typeof useVideoAnnotations>;
