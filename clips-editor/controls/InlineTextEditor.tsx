import { type CSSProperties, type RefObject, useEffect, useEffectEvent, useImperativeHandle, useRef } from 'react';
import { translator } from '../../renderer/foundation/text/translator';
import type { FontStyle } from '../model/annotation';
import { defaultFontFamily } from '../model/editorDefaults';
import { hexToRgba, textLineHeight, textPadding } from '../model/geometry';
import { fontSlantOf, fontWeightOf } from '../model/options';
import styles from './controls.module.css';

interface InlineTextEditorProps {
  left: number;
  top: number;
  width?: number;
  height?: number;
  initial: string;
  color: string;
  fontSize?: number;
  fontFamily?: string | undefined;
  fontStyle?: FontStyle | undefined;
  fillColor?: string | null | undefined;
  fillOpacity?: number | undefined;
  borderColor?: string | undefined;
  borderWidth?: number | undefined;
  onCommit: (text: string) => void;
  /** Called with the text after each pause in typing, so that it can be saved as a draft. */
  onPause?: (text: string) => void;
  /** Receives a function that commits the text. The editor calls this function before it saves or copies the image. */
  finishRef?: RefObject<(() => void) | null>;
}

const PAUSE_MS = 300;

const isControl = (target: EventTarget | null) =>
  target instanceof Element && target.closest('[data-editor-controls]') !== null;

/**
 * Pixels between the top of a line and its letters in a text field. A canvas has no such gap. Without a correction, the
 * text would jump when the user finishes typing.
 */
function lineInset(font: string, lineHeight: number): number {
  const context = document.createElement('canvas').getContext('2d');
  if (!context) return 0;
  context.font = font;
  context.textBaseline = 'top';
  const { fontBoundingBoxAscent: above, fontBoundingBoxDescent: below } = context.measureText('x');
  return (lineHeight - (above + below)) / 2 + above;
}

function styleOf(props: InlineTextEditorProps): CSSProperties {
  const { left, top, width, height, color, fontSize, fontStyle, fillColor, fillOpacity = 1 } = props;
  const { fontFamily = defaultFontFamily, borderColor, borderWidth = 2 } = props;
  const weight = fontWeightOf(fontStyle);
  const slant = fontSlantOf(fontStyle);
  const style: CSSProperties = {
    left,
    top,
    color,
    fontFamily,
    fontWeight: weight,
    fontStyle: slant,
    background: fillColor ? hexToRgba(fillColor, fillOpacity) : 'transparent',
  };
  // Unlike a border, an outline takes no room from the letters. So the text looks the same as on the canvas.
  if (borderColor)
    Object.assign(style, { outline: `${borderWidth}px solid ${borderColor}`, outlineOffset: -borderWidth / 2 });
  if (width === undefined) return style;
  if (fontSize === undefined) return { ...style, width, height };
  const lineHeight = textLineHeight(fontSize);
  const padding = textPadding(fontSize);
  const inset = Math.min(padding, lineInset(`${slant} ${weight} ${fontSize}px ${fontFamily}`, lineHeight));
  return {
    ...style,
    width,
    // The text field grows with its text, like the finished annotation.
    minHeight: height,
    fontSize,
    lineHeight: `${lineHeight}px`,
    padding: `${padding - inset}px ${padding}px ${padding}px`,
  };
}

/** A text field on top of the capture, for typing an annotation. Pass the annotation's ID as `key`. */
export function InlineTextEditor(props: InlineTextEditorProps) {
  const { width, initial, onCommit, onPause, finishRef } = props;
  const field = useRef<HTMLTextAreaElement>(null);
  const isDone = useRef(false);
  const pause = useRef<ReturnType<typeof setTimeout>>(undefined);
  const commit = () => {
    if (isDone.current || !field.current) return;
    isDone.current = true;
    clearTimeout(pause.current);
    onCommit(field.current.value);
  };
  const commitLatest = useEffectEvent(commit);
  useImperativeHandle(finishRef, () => commit);

  useEffect(() => {
    const frame = requestAnimationFrame(() => {
      field.current?.focus();
      field.current?.select();
    });
    let isPressed = false;
    // A click outside commits the text before other handlers of this click run, because they need the finished
    // annotation.
    const onPress = ({ target }: PointerEvent) => {
      isPressed = isControl(target);
      if (target !== field.current && !isPressed) commitLatest();
    };
    // After the user has changed an option, returns the keyboard focus to the text. Otherwise, typing would change the
    // option again.
    const onChoice = ({ target }: Event) => {
      if (isPressed && isControl(target) && (target as Element).matches('select, [type="range"]'))
        field.current?.focus();
    };
    window.addEventListener('pointerdown', onPress, true);
    window.addEventListener('change', onChoice);
    return () => {
      cancelAnimationFrame(frame);
      clearTimeout(pause.current);
      window.removeEventListener('pointerdown', onPress, true);
      window.removeEventListener('change', onChoice);
    };
  }, []);

  return (
    <textarea
      ref={field}
      className={styles.typed}
      data-sized={width !== undefined || undefined}
      data-plain={!props.borderColor || undefined}
      style={styleOf(props)}
      dir="auto"
      spellCheck={false}
      aria-label={translator.__('clips_editor_text_editor')}
      defaultValue={initial}
      onChange={({ target }) => {
        clearTimeout(pause.current);
        pause.current = setTimeout(() => onPause?.(target.value), PAUSE_MS);
      }}
      onBlur={({ currentTarget, relatedTarget }) => {
        // While the user looks into another window, the text field is still the active element. It gets the focus again
        // when they return, so that they can go on typing.
        if (document.activeElement !== currentTarget && !isControl(relatedTarget)) commit();
      }}
      onKeyDown={(event) => {
        if (event.key !== 'Escape') return;
        event.preventDefault();
        commit();
      }}
    />
  );
}
