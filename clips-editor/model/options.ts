/*
 * Constant tables for the editor's option controls, with small pure functions that read them. One
 * table maps each annotation kind to its options, and `optionKeysFor` merges those lists for a
 * selection. The others list the selectable values or translate a font style or handle into CSS
 * values.
 */
import type { AnnotationKind, FontStyle, HandleName, LensShape } from './annotation';
import { defaultFontFamily, defaultStrokeWidth } from './editorDefaults';

export type OptionKey = 'stroke' | 'strokeWidth' | 'fill' | 'fontColor' | 'font' | 'magnifier' | 'timeRange';

/**
 * Sets the order of the result of `optionKeysFor`. A key that is missing here is never returned,
 * even if a kind lists it.
 */
const optionOrder: OptionKey[] = ['stroke', 'strokeWidth', 'fill', 'fontColor', 'font', 'magnifier', 'timeRange'];

const line: OptionKey[] = ['stroke', 'strokeWidth'];
const shape: OptionKey[] = [...line, 'fill'];
/**
 * Several kinds share the same `line` or `shape` array, so these lists must not be changed in
 * place.
 */
const optionsOfKind: Record<AnnotationKind, OptionKey[]> = {
  blur: [],
  erase: [],
  freehand: line,
  line,
  arrow: line,
  doubleArrow: line,
  rect: shape,
  circle: shape,
  highlight: ['stroke'],
  step: ['stroke', 'fontColor'],
  text: [...shape, 'fontColor', 'font'],
  magnifier: [...line, 'magnifier'],
};

/** Returns the options that apply to at least one of the annotations. */
export function optionKeysFor(annotations: readonly { kind: AnnotationKind }[]): OptionKey[] {
  // Filtering the ordered list avoids duplicates: a `step` and a `rect` together give stroke,
  // strokeWidth, fill, fontColor. An empty selection gives an empty list.
  return optionOrder.filter((key) => annotations.some(({ kind }) => optionsOfKind[kind].includes(key)));
}

/** `label` is the key of a translated text in all tables below. */
interface Choice<Value> {
  label: string;
  value: Value;
}

export const strokeWidths: readonly Choice<number>[] = [
  { label: 'clips_editor_width_thin', value: 2 },
  { label: 'clips_editor_width_light', value: 4 },
  { label: 'clips_editor_width_regular', value: defaultStrokeWidth },
  { label: 'clips_editor_width_bold', value: 10 },
];

/**
 * `newTextBox` omits a family equal to `defaultFontFamily`, so the first entry must use that same
 * constant.
 */
export const fontFamilies: readonly Choice<string>[] = [
  { label: 'clips_editor_font_sans', value: defaultFontFamily },
  { label: 'clips_editor_font_system', value: "-apple-system, BlinkMacSystemFont, 'Segoe UI', sans-serif" },
  { label: 'clips_editor_font_serif', value: "Georgia, 'Times New Roman', serif" },
  { label: 'clips_editor_font_mono', value: "Menlo, Consolas, 'Courier New', monospace" },
];

export const fontSizes: readonly number[] = [14, 18, 24, 32, 44];

export const fontStyles: readonly Choice<FontStyle>[] = [
  { label: 'clips_editor_style_normal', value: 'normal' },
  { label: 'clips_editor_style_bold', value: 'bold' },
  { label: 'clips_editor_style_italic', value: 'italic' },
  { label: 'clips_editor_style_bold_italic', value: 'boldItalic' },
];

export const lensShapes: readonly Choice<LensShape>[] = [
  { label: 'clips_editor_lens_circle', value: 'circle' },
  { label: 'clips_editor_lens_rect', value: 'rect' },
];

/**
 * CSS sets weight and slant separately, so 'boldItalic' counts in both functions. A missing style
 * means normal.
 */
export const fontWeightOf = (style: FontStyle | undefined): 'bold' | 'normal' =>
  style === 'bold' || style === 'boldItalic' ? 'bold' : 'normal';
export const fontSlantOf = (style: FontStyle | undefined): 'italic' | 'normal' =>
  style === 'italic' || style === 'boldItalic' ? 'italic' : 'normal';

/**
 * The wide white stroke lies under the black one and leaves an outline of (4 - 1.75) / 2 = 1.125
 * pixels on each side, visible on dark backgrounds.
 */
const turnArrow =
  "<svg xmlns='http://www.w3.org/2000/svg' width='20' height='20' fill='none' stroke-linecap='round' stroke-linejoin='round'>" +
  "<path d='M15.5 6.5A6.5 6.5 0 1 0 16.5 10M16 2.5v4h-4' stroke='white' stroke-width='4'/>" +
  "<path d='M15.5 6.5A6.5 6.5 0 1 0 16.5 10M16 2.5v4h-4' stroke='black' stroke-width='1.75'/></svg>";

/**
 * Opposite handles resize along the same axis and share a cursor. For `rotate`, `10 10` puts the
 * hotspot at the centre of the 20 by 20 image, and `grab` is the fallback that CSS requires.
 */
const cursors: Record<HandleName, string> = {
  nw: 'nwse-resize',
  se: 'nwse-resize',
  n: 'ns-resize',
  s: 'ns-resize',
  ne: 'nesw-resize',
  sw: 'nesw-resize',
  w: 'ew-resize',
  e: 'ew-resize',
  tail: 'crosshair',
  head: 'crosshair',
  move: 'move',
  none: 'default',
  rotate: `url("data:image/svg+xml,${encodeURIComponent(turnArrow)}") 10 10, grab`,
};

export const cursorOfHandle = (handle: HandleName): string => cursors[handle];
