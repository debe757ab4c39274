/*
 * Builds the record that a press of the mouse button adds to the video. The tool is first mapped
 * to an annotation type, then a base record is filled from the style and the time range, and
 * finally a switch adds the fields that only some types have. Apart from numbered discs, which are
 * complete at once, annotations start with zero size and get their extent from the drag that
 * follows.
 */
import type { FontStyle, LensShape, Point } from '../../model/annotation';
import {
  defaultFontColour,
  defaultFontFamily,
  defaultHighlighterColour,
  defaultStepRadius,
  defaultStrokeColour,
  defaultZoom,
} from '../../model/editorDefaults';
import type { EditorTool } from '../../model/toolBar';
import type { VideoAnnotation, VideoAnnotationType } from './videoAnnotations';

/** The style that new annotations get. */
export interface VideoStyle {
  strokeColor: string;
  highlighterColor: string;
  magnifierZoom: number;
  magnifierShape: LensShape;
  strokeWidth: number;
  fontSize: number;
  fontColor: string;
  fontStyle: FontStyle;
  fontFamily: string;
  fillColor: string | null;
  fillOpacity: number;
  stepRadius: number;
}

export const defaultVideoStyle: VideoStyle = {
  strokeColor: defaultStrokeColour,
  highlighterColor: defaultHighlighterColour,
  magnifierZoom: defaultZoom,
  magnifierShape: 'circle',
  strokeWidth: 4,
  fontSize: 14,
  fontColor: defaultFontColour,
  fontStyle: 'normal',
  fontFamily: defaultFontFamily,
  fillColor: null,
  fillOpacity: 0.35,
  stepRadius: defaultStepRadius,
};

const typesOfTools: Partial<Record<EditorTool, VideoAnnotationType>> = {
  pen: 'freehand',
  eraser: 'erase',
  comment: 'arrow',
};

/** Seconds for which an annotation is visible if the video's length is unknown. */
const USUAL_SECONDS = 3600;

let lastId = 0;
/**
 * Uses the clock, but counts on from the last ID when the clock hasn't advanced. Two calls at
 * millisecond 1000 give 1000 and 1001, so IDs don't repeat within a session even if the clock is
 * set back.
 */
function newId(): string {
  lastId = Math.max(Date.now(), lastId + 1);
  return String(lastId);
}

export const textStyleOf = (style: VideoStyle) => ({
  content: '',
  fontColor: style.fontColor,
  fontFamily: style.fontFamily,
  ...(style.fontStyle !== 'normal' && { fontStyle: style.fontStyle }),
});

interface NewAnnotation {
  tool: EditorTool;
  point: Point;
  /**
   * `time` is the current position in the video, and `duration` the video's length, both in seconds. `duration` is 0 if
   * unknown.
   */
  time: number;
  duration: number;
  style: VideoStyle;
  /** The existing annotations. A new numbered disc gets the next number after theirs. */
  records: readonly VideoAnnotation[];
  edgeColour: () => string;
}

/** Creates an annotation when the user presses the mouse button. */
export function newVideoAnnotation(options: NewAnnotation): VideoAnnotation {
  const { tool, point, time, duration, style, records, edgeColour } = options;
  // A tool without an entry must share its name with a type. `select` has no type, so callers must
  // not pass it.
  const type = typesOfTools[tool] ?? (tool as VideoAnnotationType);
  // Holds functions so that the edge colour is sampled only for an erased area, not for every new
  // annotation.
  const colours: Partial<Record<VideoAnnotationType, () => string>> = {
    highlight: () => style.highlighterColor,
    erase: edgeColour,
  };
  const record: VideoAnnotation = {
    id: newId(),
    type,
    startTime: time,
    endTime: duration > 0 ? duration : time + USUAL_SECONDS,
    ...point,
    width: 0,
    height: 0,
    color: colours[type]?.() ?? style.strokeColor,
    strokeWidth: style.strokeWidth,
    fontSize: style.fontSize,
    rotation: 0,
  };
  const { fillColor, fillOpacity, stepRadius } = style;
  switch (type) {
    case 'freehand':
      return { ...record, variant: 'pen', points: [point] };
    case 'magnifier':
      return { ...record, shape: style.magnifierShape, zoom: style.magnifierZoom };
    case 'text':
      return { ...record, ...textStyleOf(style) };
    case 'rect':
    case 'circle':
      return { ...record, ...(fillColor && { fillColor, fillOpacity }) };
    case 'step': {
      // Counts on from the highest number, so gaps aren't filled: discs 1 and 3 lead to 4. The 0
      // makes the first disc number 1.
      const stepNumber = 1 + Math.max(0, ...records.map((one) => one.stepNumber ?? 0));
      // The press marks the centre of the disc, but `x` and `y` are the corner of its box.
      const corner = { x: point.x - stepRadius, y: point.y - stepRadius };
      const size = { width: 2 * stepRadius, height: 2 * stepRadius };
      return { ...record, ...corner, ...size, stepNumber, fontColor: style.fontColor };
    }
    default:
      return record;
  }
}
