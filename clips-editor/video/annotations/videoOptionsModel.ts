/*
 * Builds the values that the option controls display for one video annotation, and the callbacks
 * that they call. Values come from the record, with fallbacks for properties that it lacks, and
 * its times are converted from the source clip to the cut video. Most callbacks write twice: to
 * the style that is remembered, and to the record itself. Sliders and time fields change the
 * record live, so their commit callback must follow to end the undo step.
 */
import { translator } from '../../../renderer/foundation/text/translator';
import type { EditorOptionsModel } from '../../controls/EditorOptionsModel';
import { clampZoom, defaultFontFamily, defaultZoom } from '../../model/editorDefaults';
import { type ClipSegment, keptDuration } from '../segments/clipSegments';
import { toOutputTime, toSourceTime, toSourceTimeEnd } from '../segments/clipTime';
import type { VideoStyle } from './newVideoAnnotation';
import type { VideoAnnotation } from './videoAnnotations';

interface OptionsContext {
  record: VideoAnnotation;
  isHighlightTool: boolean;
  segments: readonly ClipSegment[];
  changeStyle: (changes: Partial<VideoStyle>) => void;
  changeRecord: (changes: Partial<VideoAnnotation>) => void;
  /**
   * Changes the annotation while the user drags a slider or types a time. All changes until `endRun` are a single undo
   * step.
   */
  changeRecordLive: (changes: Partial<VideoAnnotation>) => void;
  endRun: () => void;
  style: VideoStyle;
}

/** Connects the option controls to the selected annotation. New annotations get the values that were chosen last. */
export function videoOptionsModel(context: OptionsContext): EditorOptionsModel {
  const { record, style, segments, changeStyle, changeRecord, changeRecordLive, endRun } = context;
  // Either condition is enough: the tool counts even if the record has another type, and a
  // highlight record counts even if another tool is active.
  const isHighlight = context.isHighlightTool || record.type === 'highlight';
  return {
    strokeColor: record.color,
    strokeTitle: translator.__(isHighlight ? 'clips_editor_highlighter_colour' : 'clips_editor_stroke_title'),
    strokeWidth: record.strokeWidth,
    fillColor: record.fillColor ?? null,
    fillTitle: translator.__('clips_editor_shape_fill'),
    fillOpacity: record.fillOpacity ?? style.fillOpacity,
    fontColor: record.fontColor ?? record.color,
    fontFamily: record.fontFamily ?? defaultFontFamily,
    fontSize: record.fontSize,
    fontStyle: record.fontStyle ?? 'normal',
    timeStart: toOutputTime(segments, record.startTime),
    timeEnd: toOutputTime(segments, record.endTime),
    timeMax: keptDuration(segments),
    magnifierZoom: record.zoom ?? defaultZoom,
    magnifierShape: record.shape ?? 'circle',
    onStrokeColor(color) {
      // The highlighter's colour is remembered apart from the stroke colour, so choosing one
      // leaves the other as it was.
      changeStyle(isHighlight ? { highlighterColor: color } : { strokeColor: color });
      changeRecord({ color });
    },
    onStrokeWidth(strokeWidth) {
      changeStyle({ strokeWidth });
      changeRecord({ strokeWidth });
    },
    onFillColor(fillColor) {
      changeStyle({ fillColor });
      // Choosing a colour also writes the remembered opacity to the record. Clearing the fill
      // passes no opacity.
      changeRecord(fillColor ? { fillColor, fillOpacity: style.fillOpacity } : { fillColor });
    },
    onFillOpacity(fillOpacity) {
      changeStyle({ fillOpacity });
      changeRecordLive({ fillOpacity });
    },
    onFillOpacityCommit: endRun,
    onFontColor(fontColor) {
      changeStyle({ fontColor });
      changeRecord({ fontColor });
    },
    onFontFamily(fontFamily) {
      changeStyle({ fontFamily });
      changeRecord({ fontFamily });
    },
    onFontSize(fontSize) {
      changeStyle({ fontSize });
      changeRecord({ fontSize });
    },
    onFontStyle(fontStyle) {
      changeStyle({ fontStyle });
      changeRecord({ fontStyle });
    },
    onTimeRange(start, end) {
      const startTime = toSourceTime(segments, start);
      // The controls work in output time, but the record stores source time. The end can't precede
      // the start: if they convert to 4 s and 6 s, both become 6 s.
      changeRecordLive({ startTime, endTime: Math.max(startTime, toSourceTimeEnd(segments, end)) });
    },
    onTimeRangeCommit: endRun,
    onMagnifierZoom(value) {
      // Limited once, before both writes, so that the style and the record get the same value.
      const zoom = clampZoom(value);
      changeStyle({ magnifierZoom: zoom });
      changeRecordLive({ zoom });
    },
    onMagnifierZoomCommit: endRun,
    onMagnifierShape(shape) {
      changeStyle({ magnifierShape: shape });
      changeRecord({ shape });
    },
  };
}
