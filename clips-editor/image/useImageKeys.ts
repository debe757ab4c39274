import { useEffect, useEffectEvent } from 'react';
import { isTypingIn } from '../isTypingIn';

interface KeyOptions {
  isCropping: boolean;
  isTyping: boolean;
  hasSelection: boolean;
  isCopying: boolean;
  isSaving: boolean;
  applyCrop: () => void;
  cancelCrop: () => void;
  deleteSelection: () => void;
  copy: () => void;
  save: () => void;
  /** Absent where nothing can be uploaded. */
  saveToRecorder: (() => void) | undefined;
  undo: () => void;
  redo: () => void;
}

const hasSelectedWords = () => Boolean(window.getSelection()?.toString().trim());

/** What a key press does; nothing for one that is the page's own. */
function actionOf(event: KeyboardEvent, options: KeyOptions): (() => void) | undefined {
  const { key, shiftKey, altKey } = event;
  const letter = key.toLowerCase();
  if (!event.metaKey && !event.ctrlKey) {
    if (options.isCropping && !options.isTyping) {
      // A button that has the focus is pressed by Enter itself.
      if (key === 'Enter' && !(event.target as Element).closest?.('button')) return options.applyCrop;
      if (key === 'Escape') return options.cancelCrop;
    }
    const deletes = key === 'Delete' || key === 'Backspace';
    return deletes && !options.isTyping && options.hasSelection ? options.deleteSelection : undefined;
  }
  // The words of the page would then be copied in place of the picture.
  if (letter === 'a') return () => {};
  if (letter === 'z') return shiftKey ? options.redo : options.undo;
  if (letter === 'y') return options.redo;
  if (altKey || options.isCropping) return;
  if (shiftKey) return letter === 's' ? options.saveToRecorder : undefined;
  if (letter === 'c' && !options.isCopying && !hasSelectedWords()) return options.copy;
  if (letter === 's') return options.save;
}

export function useImageKeys(options: KeyOptions): void {
  const press = useEffectEvent((event: KeyboardEvent) => {
    if (isTypingIn(event.target)) return;
    // Chromium has a use of its own for some of these keys.
    if (options.isSaving && (event.ctrlKey || event.metaKey)) return event.preventDefault();
    const action = options.isSaving ? undefined : actionOf(event, options);
    if (!action) return;
    event.preventDefault();
    action();
  });
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => press(event);
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  }, []);
}
