import type Quill from 'quill/core';
import type { Range } from 'quill/core';
import { useEffect, useState } from 'react';
import { afterPaint } from '../../foundation/afterPaint';
import { rememberedSelection } from './noteEditorHelpers';
import { titleLength } from './titleLine';

export interface EditorState {
  formats: Record<string, unknown>;
  canUndo: boolean;
  canRedo: boolean;
  /** True when the selection begins in the title, whose style is fixed. */
  isInTitle: boolean;
  /** Null while the keyboard focus is outside the text. */
  selection: Range | null;
}

function readState(editor: Quill): EditorState {
  const range = rememberedSelection(editor);
  const { undo, redo } = editor.history.stack;
  return {
    formats: editor.getFormat(range),
    canUndo: undo.length > 0,
    canRedo: redo.length > 0,
    isInTitle: range.index < titleLength(editor),
    selection: editor.hasFocus() ? editor.getSelection() : null,
  };
}

/** Returns the state of the toolbar buttons. It is updated one frame late, so that typed letters appear first. */
export function useEditorState(editor: Quill | null): EditorState | null {
  const [state, setState] = useState<EditorState | null>(null);
  useEffect(() => {
    if (!editor) return;
    let frame = 0;
    let shown = '';
    const update = () => {
      frame = 0;
      const next = readState(editor);
      const written = JSON.stringify(next);
      if (written !== shown) setState(next);
      shown = written;
    };
    const updateSoon = () => {
      frame ||= requestAnimationFrame(update);
    };
    const stopFirst = afterPaint(update);
    editor.on('editor-change', updateSoon);
    editor.root.addEventListener('blur', updateSoon);
    return () => {
      stopFirst();
      cancelAnimationFrame(frame);
      editor.off('editor-change', updateSoon);
      editor.root.removeEventListener('blur', updateSoon);
    };
  }, [editor]);
  return state;
}
