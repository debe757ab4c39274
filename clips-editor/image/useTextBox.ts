import { useState } from 'react';
import type { Box, FontStyle, TextAnnotation } from '../model/annotation';
import { defaultFontFamily, smallestTextBox } from '../model/editorDefaults';
import { newTextBox } from '../model/newShapes';
import { textStyleOf } from './toolRecord';
import type { DrawingSettings } from './useDrawingSettings';
import { asOp, type ImageDocument, mapAnnotations } from './useImageDocument';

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

/** A text that is being typed. */
export interface TextBox extends TextBoxStyle {
  /** The annotation that it is the text of; null for a new one. */
  editingId: string | null;
  initial: string;
  /** Image pixels. */
  box: Box;
}

export interface TextBoxControl {
  textBox: TextBox | null;
  openNew: (box: Box) => void;
  openExisting: (annotation: TextAnnotation) => void;
  restyle: (changes: Partial<TextBoxStyle>) => void;
  commit: (text: string) => void;
}

/** The scale is the number of image pixels a display pixel. */
export function useTextBox(
  document: ImageDocument,
  settings: DrawingSettings,
  scale: number,
  select: (ids: string[]) => void,
): TextBoxControl {
  const [textBox, setTextBox] = useState<TextBox | null>(null);

  const commitNew = ({ box, initial: _, editingId: __, ...style }: TextBox, text: string) => {
    if (!text) return;
    const width = Math.max(box.width, smallestTextBox.width * scale);
    const height = Math.max(box.height, smallestTextBox.height * scale);
    const annotation = newTextBox({ ...box, width, height }, text, style);
    document.change((ops) => [...ops, asOp(annotation)]);
    select([annotation.id]);
  };
  const commitExisting = (id: string, text: string) => {
    document.change((ops) =>
      text
        ? mapAnnotations(ops, [id], (one) => (one.kind === 'text' && one.text !== text ? { ...one, text } : one))
        : ops.filter((op) => op.type !== 'annotation' || op.annotation.id !== id),
    );
  };

  return {
    textBox,
    openNew: (box) => setTextBox({ editingId: null, initial: '', box, ...textStyleOf(settings) }),
    openExisting({ id, text, x, y, width, height, ...style }) {
      select([id]);
      setTextBox({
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
      if (!textBox) return;
      const text = typed.trim();
      if (textBox.editingId === null) commitNew(textBox, text);
      else commitExisting(textBox.editingId, text);
    },
  };
}
