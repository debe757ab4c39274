import { useMemo, useState } from 'react';
import type { AnnotationOp, Box, FontStyle, TextAnnotation } from '../model/annotation';
import { annotationBounds } from '../model/annotationBoxes';
import { defaultFontFamily, smallestTextBox } from '../model/editorDefaults';
import { newAnnotationId, newTextBox } from '../model/newShapes';
import { textStyleOf } from './annotationFromDrag';
import type { DrawingSettings } from './useDrawingSettings';
import { type ImageDocument, mapAnnotations, toAnnotationOp } from './useImageDocument';

export interface TextBoxStyle {
  color: string;
  fontSize: number;
  fontStyle: FontStyle;
  fontFamily: string;
  fillColor: string | null;
  fillOpacity?: number | undefined;
  borderColor?: string | undefined;
  borderWidth?: number | undefined;
}

/** A text being typed. */
export interface TextBox extends TextBoxStyle {
  /** ID of the text's annotation, even if this annotation doesn't exist yet. */
  id: string;
  /** Same as `id` for an existing annotation, null for a new one. */
  editingId: string | null;
  initial: string;
  /** In image pixels. */
  box: Box;
}

export interface TextBoxControl {
  textBox: TextBox | null;
  openNew: (box: Box) => void;
  openExisting: (annotation: TextAnnotation) => void;
  restyle: (changes: Partial<TextBoxStyle>) => void;
  commit: (text: string) => void;
  /** Called with the text after each pause in typing, so that it can be saved as a draft. */
  hearWords: (text: string) => void;
  /** Set only while the user types a text: all annotations of the image, including this text. */
  typedOps: AnnotationOp[] | null;
}

/** Manages the text being typed on an image. `scale` is the number of image pixels per display pixel. */
export function useTextBox(
  document: ImageDocument,
  settings: DrawingSettings,
  scale: number,
  select: (ids: string[]) => void,
): TextBoxControl {
  const [textBox, setTextBox] = useState<TextBox | null>(null);

  const [words, hearWords] = useState<string | null>(null);

  /** A text grows downwards. If its last lines would be below the image, where they would be cut off, moves it up. */
  const fitText = (text: TextAnnotation): TextAnnotation => {
    const lowest = (document.base?.height ?? Number.POSITIVE_INFINITY) - annotationBounds(text, scale).height;
    return { ...text, y: Math.min(text.y, Math.max(0, lowest)) };
  };

  const withText = (ops: AnnotationOp[], typed: string): AnnotationOp[] => {
    const text = typed.trim();
    if (!textBox) return ops;
    const { id, editingId, box, initial: _, ...style } = textBox;
    if (editingId !== null) {
      if (!text) return ops.filter((op) => op.type !== 'annotation' || op.annotation.id !== id);
      return mapAnnotations(ops, [id], (one) =>
        one.kind === 'text' && one.text !== text ? fitText({ ...one, text }) : one,
      );
    }
    if (!text) return ops;
    const width = Math.max(box.width, smallestTextBox.width * scale);
    const height = Math.max(box.height, smallestTextBox.height * scale);
    return [...ops, toAnnotationOp(fitText({ ...newTextBox({ ...box, width, height }, text, style), id }))];
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: only these change the text
  const typedOps = useMemo(
    () => (textBox && words?.trim() ? withText(document.ops, words) : null),
    [document.ops, textBox, words],
  );

  return {
    textBox,
    openNew: (box) =>
      setTextBox({ id: newAnnotationId(), editingId: null, initial: '', box, ...textStyleOf(settings) }),
    openExisting({ id, text, x, y, width, height, ...style }) {
      select([id]);
      setTextBox({
        id,
        editingId: id,
        initial: text,
        box: { x, y, width, height },
        color: style.color,
        fontSize: style.fontSize,
        fontStyle: style.fontStyle ?? 'normal',
        fontFamily: style.fontFamily ?? defaultFontFamily,
        fillColor: style.fillColor ?? null,
        fillOpacity: style.fillOpacity,
        borderColor: style.borderColor,
        borderWidth: style.borderWidth,
      });
    },
    restyle: (changes) => setTextBox((now) => now && { ...now, ...changes }),
    commit(typed) {
      setTextBox(null);
      hearWords(null);
      document.change((ops) => withText(ops, typed));
      if (textBox && textBox.editingId === null && typed.trim()) select([textBox.id]);
    },
    hearWords,
    typedOps,
  };
}
