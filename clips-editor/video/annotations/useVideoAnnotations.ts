import { type MouseEvent, type RefObject, useEffect, useEffectEvent, useMemo, useState } from 'react';
import { cursorAt, hitTestAnnotation, pickAnnotationHandle } from '../../draw/hitTest';
import { rotateByDrag } from '../../draw/moveAnnotation';
import { sampleEdgeColour } from '../../draw/sampleEdgeColour';
import { editorLog } from '../../editorLog';
import { isTypingIn } from '../../isTypingIn';
import type { HandleName, Point } from '../../model/annotation';
import { hitTolerance, rotateOffset, smallestStepRadius, smallestTextBox } from '../../model/editorDefaults';
import { boxAround, centreOf, pointerAngle } from '../../model/geometry';
import { isLargeEnough, placeCommentLabel } from '../../model/newShapes';
import type { EditorTool } from '../../model/toolBar';
import type { EditSteps } from '../../model/useEditHistory';
import { useWindowDrag } from '../../useWindowDrag';
import { firstVideoStyle, newVideoAnnotation, textStyleOf, type VideoStyle } from './newVideoAnnotation';
import {
  annotationShapes,
  isVisibleAt,
  positiveBox,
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
  steps: EditSteps<VideoAnnotation[]>;
  time: number;
  /** 0 until it is known. */
  duration: number;
  container: RefObject<HTMLElement | null>;
  containerSize: Size | null;
  player: RefObject<HTMLVideoElement | null>;
}

interface Marquee {
  start: Point;
  current: Point;
}

const VIDEO_TAG = '[screencapture/VideoEditor]';
const COMMENT_LABEL = { width: 180, height: 56 };
const SMALLEST_MARQUEE = 3;
const lineTypes = ['arrow', 'line', 'doubleArrow'];

const replace = (records: VideoAnnotation[], next: VideoAnnotation) =>
  records.map((record) => (record.id === next.id ? next : record));

/** The record as far as the pointer has come; null when it is too little to stay. */
function finished(record: VideoAnnotation): VideoAnnotation | null {
  const [width, height] = [Math.abs(record.width), Math.abs(record.height)];
  if (record.type === 'freehand') return (record.points?.length ?? 0) >= 2 ? record : null;
  if (record.type === 'text') {
    const isDrawn = width >= smallestTextBox.width / 2 && height >= smallestTextBox.height / 2;
    return isDrawn ? { ...record, ...positiveBox(record) } : null;
  }
  // A line may run straight along an edge.
  if (lineTypes.includes(record.type))
    return isLargeEnough(Math.max(width, height), Math.max(width, height)) ? record : null;
  return isLargeEnough(width, height) ? record : null;
}

function drawnTo(record: VideoAnnotation, start: Point, points: readonly Point[]): VideoAnnotation {
  const end = points.at(-1) ?? start;
  if (record.type === 'freehand') {
    const all = [...(record.points ?? []), ...points];
    const { width, height, ...corner } = boxAround(all);
    return { ...record, ...corner, width: Math.max(1, width), height: Math.max(1, height), points: all };
  }
  const size = { width: end.x - start.x, height: end.y - start.y };
  if (lineTypes.includes(record.type)) return { ...record, ...start, ...size };
  return { ...record, ...positiveBox({ ...start, ...size }) };
}

/** Drawing over a clip: tools, selection, gestures and typing. */
export function useVideoAnnotations(options: LayerOptions) {
  const { isActive, records, steps, time, duration, container, containerSize, player } = options;
  const [tool, setTool] = useState<EditorTool>('arrow');
  const [style, setStyle] = useState<VideoStyle>(firstVideoStyle);
  const [selection, select] = useState<string[]>([]);
  const [typingId, setTypingId] = useState<string | null>(null);
  /** What the field held when the typing last rested. */
  const [words, setWords] = useState<{ id: string; text: string } | null>(null);
  const [gesture, setGesture] = useState<'draw' | HandleName | null>(null);
  const [marquee, setMarquee] = useState<Marquee | null>(null);
  const [cursor, setCursor] = useState('default');
  const { follow } = useWindowDrag();

  const changeStyle = (changes: Partial<VideoStyle>) => setStyle((now) => ({ ...now, ...changes }));
  const visible = records.filter((record) => isVisibleAt(record, time));
  const selected = records.filter(({ id }) => selection.includes(id));
  const single = selected.length === 1 ? selected[0] : undefined;
  const typed = records.find(({ id }) => id === typingId);
  const typedRecords = useMemo(() => {
    const isTyped = words !== null && words.id === typingId;
    return isTyped
      ? records.map((record) => (record.id === words.id ? { ...record, content: words.text } : record))
      : records;
  }, [records, words, typingId]);
  const shapesOf = (record: VideoAnnotation) => annotationShapes(record, 1, 1);

  const toPoint = ({ clientX, clientY }: { clientX: number; clientY: number }): Point | null => {
    const around = container.current?.getBoundingClientRect();
    return around ? { x: clientX - around.left, y: clientY - around.top } : null;
  };

  const hitTest = (point: Point, record: VideoAnnotation, as: EditorTool): HandleName => {
    const [shape] = shapesOf(record);
    if (!shape || as === 'pen') return 'none';
    if (as !== 'select') return pickAnnotationHandle(point, shape, hitTolerance);
    return hitTestAnnotation(point, shape, hitTolerance, selection.includes(record.id) ? rotateOffset : null);
  };
  const hitAt = (point: Point, as: EditorTool) => {
    for (const record of visible.toReversed()) {
      const handle = hitTest(point, record, as);
      if (handle !== 'none') return { record, handle };
    }
    return null;
  };

  const transform = (handle: HandleName, taken: readonly VideoAnnotation[], start: Point) => {
    const [first] = taken;
    if (!first) return;
    const centre = centreOf(positiveBox(first));
    const startAngle = pointerAngle(start, centre);
    const bounds = handle === 'move' && taken.length === 1 ? containerSize : null;
    let last = first;
    steps.snapshot();
    setGesture(handle);
    follow({
      onMove(event) {
        const point = toPoint(event);
        if (!point) return;
        const moved = taken.map((record) => {
          if (handle !== 'rotate')
            return transformAnnotation(record, handle, point.x - start.x, point.y - start.y, bounds);
          return { ...record, rotation: rotateByDrag(record.rotation, startAngle, pointerAngle(point, centre)) };
        });
        last = moved[0] ?? last;
        steps.changeLive((now) => moved.reduce(replace, now));
      },
      onEnd() {
        setGesture(null);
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
        current = toPoint(event) ?? current;
        setMarquee({ start, current });
      },
      onEnd() {
        setMarquee(null);
        const area = boxAround([start, current]);
        if (area.width < SMALLEST_MARQUEE && area.height < SMALLEST_MARQUEE) return;
        const met = visible.filter((record) => {
          const { x, y, width, height } = positiveBox(record);
          const across = x < area.x + area.width && area.x < x + width;
          return across && y < area.y + area.height && area.y < y + height;
        });
        select([...new Set([...kept, ...met.map(({ id }) => id)])]);
      },
    });
  };

  const addCommentLabel = (arrow: VideoAnnotation) => {
    const { id, startTime, endTime, x, y, width, height } = arrow;
    const area = containerSize ?? COMMENT_LABEL;
    const box = placeCommentLabel({ x, y }, { x: x + width, y: y + height }, COMMENT_LABEL, area);
    const label: VideoAnnotation = {
      id: `${id}-label`,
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
    setTypingId(label.id);
  };

  const draw = (start: Point) => {
    const edgeColour = () => (player.current ? sampleEdgeColour(player.current) : '#ffffff');
    let record = newVideoAnnotation({ tool, point: start, time, duration, style, records, edgeColour });
    steps.snapshot();
    steps.changeLive((now) => [...now, record]);
    select([record.id]);
    if (tool === 'step') return;
    setGesture('draw');
    follow({
      onMove(event) {
        // The browser hands over one event a frame, with all movements in between.
        const moves = event.getCoalescedEvents?.() ?? [];
        const points = (moves.length > 0 ? moves : [event]).map(toPoint).filter((point) => point !== null);
        record = drawnTo(record, start, points);
        steps.changeLive((now) => replace(now, record));
      },
      onEnd() {
        setGesture(null);
        const kept = finished(record);
        if (!kept) {
          steps.changeLive((now) => now.filter(({ id }) => id !== record.id));
          steps.dropStep();
          return select([]);
        }
        steps.changeLive((now) => replace(now, kept));
        if (kept.type === 'text') setTypingId(kept.id);
        if (tool === 'comment') addCommentLabel(kept);
      },
    });
  };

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
    if (event.shiftKey)
      return select(isSelected ? selection.filter((id) => id !== record.id) : [...selection, record.id]);
    if (isSelected && selected.length > 1 && handle === 'move') return transform('move', selected, point);
    if (!isSelected) select([record.id]);
    transform(handle, [record], point);
  };

  const remove = (ids: readonly string[]) => {
    steps.change((now) => (now.some(({ id }) => ids.includes(id)) ? now.filter(({ id }) => !ids.includes(id)) : now));
    select((now) => now.filter((id) => !ids.includes(id)));
  };
  const deleteSelection = useEffectEvent((event: KeyboardEvent) => {
    const isDelete = event.key === 'Delete' || event.key === 'Backspace';
    if (!isDelete || !isActive || selected.length === 0 || isTypingIn(event.target)) return;
    event.preventDefault();
    remove(selection);
  });
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => deleteSelection(event);
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  }, []);

  const isLost = typingId !== null && !typed;
  useEffect(() => {
    if (!isLost) return;
    editorLog.warn(VIDEO_TAG, '[text] editor pointed at a missing box — clearing', typingId);
    setTypingId(null);
  }, [isLost, typingId]);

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
      setTool(next === tool ? 'select' : next);
      select([]);
    },
    /** Nothing is selected or typed any more. */
    leave() {
      select([]);
      setTypingId(null);
    },
    dragHandle(handle: HandleName, event: MouseEvent) {
      const point = event.button === 0 && toPoint(event);
      if (!point || !single) return;
      event.preventDefault();
      transform(handle, [single], point);
    },
    hearWords: (text: string) => typed && setWords({ id: typed.id, text }),
    /** With the text that is being typed. */
    typedRecords,
    commitText(text: string) {
      setTypingId(null);
      setWords(null);
      if (!typed) return;
      const content = text.trim();
      if (!content) remove([typed.id]);
      else if (content !== typed.content) steps.change((now) => replace(now, { ...typed, content }));
    },
    handlers: {
      onMouseDown: press,
      onMouseMove(event: MouseEvent) {
        const point = isActive && !gesture && !marquee ? toPoint(event) : null;
        if (point)
          setCursor(cursorAt(point, visible.flatMap(shapesOf), single?.id ?? null, hitTolerance, rotateOffset));
      },
      onMouseLeave: () => gesture || setCursor('default'),
      onDoubleClick(event: MouseEvent) {
        const point = isActive ? toPoint(event) : null;
        const hit = point && hitAt(point, 'select');
        if (hit?.record.type !== 'text') return;
        select([hit.record.id]);
        setTypingId(hit.record.id);
      },
    },
  };
}

export type VideoAnnotationLayer = ReturnType<typeof useVideoAnnotations>;
