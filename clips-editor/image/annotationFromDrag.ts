/*
 * Turns a drag and the current drawing settings into one new annotation, or into null when the
 * drag is too short or the tool draws no shape. The order of the checks matters: arrows and texts
 * go to their own constructors before any size check here, lines are judged by their length, and
 * the remaining tools by the size of their box.
 */
import type { Annotation, Point } from '../model/annotation';
import { boxFromPoints } from '../model/annotationBoxes';
import { clampZoom } from '../model/editorDefaults';
import { isLargeEnough, isLongEnough, newAnnotationId, newArrow, newTextBox } from '../model/newShapes';
import type { EditorTool } from '../model/toolBar';
import type { DrawingSettings } from './useDrawingSettings';

export const textStyleOf = (settings: DrawingSettings) => ({
  color: settings.fontColor,
  fontSize: settings.fontSize,
  fontStyle: settings.fontStyle,
  fontFamily: settings.fontFamily,
  fillColor: settings.textFill,
  fillOpacity: settings.textFillOpacity,
  borderColor: settings.textBorderColor,
});

/**
 * Returns the annotation that a tool draws when the user drags from `start` to `end`. Null when the drag is too short.
 */
export function annotationFromDrag(
  tool: EditorTool,
  start: Point,
  end: Point,
  settings: DrawingSettings,
  edgeColour: string,
): Annotation | null {
  const stroke = { color: settings.strokeColor, strokeWidth: settings.strokeWidth };
  if (tool === 'arrow' || tool === 'comment') return newArrow(start, end, stroke);
  const id = newAnnotationId();
  if (tool === 'line' || tool === 'doubleArrow') {
    // A horizontal line has a box of height 0, so its length is checked instead of its width and
    // height.
    return isLongEnough(start, end) ? { id, kind: tool, from: start, to: end, ...stroke } : null;
  }
  const box = boxFromPoints(start, end);
  // Runs before the size check, so a tiny box also reaches newTextBox.
  if (tool === 'text') return newTextBox(box, '', textStyleOf(settings));
  if (!isLargeEnough(box.width, box.height)) return null;
  switch (tool) {
    case 'rect':
    case 'circle': {
      const { shapeFill: fillColor, shapeFillOpacity: fillOpacity } = settings;
      // Spreading a null colour adds nothing, so an unfilled shape gets neither fillColor nor
      // fillOpacity.
      return { id, kind: tool, ...box, ...stroke, ...(fillColor && { fillColor, fillOpacity }) };
    }
    case 'blur':
      return { id, kind: 'blur', ...box };
    case 'eraser':
      return { id, kind: 'erase', ...box, color: edgeColour };
    case 'highlight':
      return { id, kind: 'highlight', ...box, color: settings.highlighterColor };
    case 'magnifier':
      return {
        id,
        kind: 'magnifier',
        shape: settings.magnifierShape,
        ...box,
        zoom: clampZoom(settings.magnifierZoom),
        borderColor: settings.strokeColor,
        borderWidth: settings.strokeWidth,
      };
    default:
      // Reached by tools that draw no shape, such as select.
      return null;
  }
}
