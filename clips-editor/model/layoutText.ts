import type { TextAnnotation } from './annotation';
import { defaultFontFamily } from './editorDefaults';
import { textLineHeight, textPadding } from './geometry';
import { fontSlantOf, fontWeightOf } from './options';
import { wrapText } from './wrapText';

interface TextLayout {
  font: string;
  padding: number;
  lineHeight: number;
  lines: string[];
  /** Height of the box, or of the text if that is higher. */
  height: number;
}

let ruler: CanvasRenderingContext2D | null = null;
/** Caches the layout of each text, because each movement of the pointer needs the layouts of all texts. */
const known = new WeakMap<TextAnnotation, { scale: number; layout: TextLayout }>();

/** Measures a text and breaks it into lines. `scale` is the number of canvas pixels per display pixel. */
export function layoutText(box: TextAnnotation, scale: number): TextLayout {
  const earlier = known.get(box);
  if (earlier?.scale === scale) return earlier.layout;
  const size = box.fontSize * scale;
  const { fontStyle, fontFamily = defaultFontFamily } = box;
  const font = `${fontSlantOf(fontStyle)} ${fontWeightOf(fontStyle)} ${size}px ${fontFamily}`;
  const [padding, lineHeight] = [textPadding(size), textLineHeight(size)];
  ruler ??= document.createElement('canvas').getContext('2d');
  if (ruler) ruler.font = font;
  const lines = wrapText(box.text, Math.max(1, box.width - 2 * padding), (text) => ruler?.measureText(text).width ?? 0);
  const layout = {
    font,
    padding,
    lineHeight,
    lines,
    height: Math.max(box.height, lines.length * lineHeight + 2 * padding),
  };
  known.set(box, { scale, layout });
  return layout;
}
