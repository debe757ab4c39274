import { useEffect, useEffectEvent } from 'react';
import { letterOf } from '../../renderer/foundation/controls/letterOf';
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
  /** Uploads the image. Undefined when uploads are not available. */
  saveToRecorder: (() => void) | undefined;
  undo: () => void;
  redo: () => void;
}

const hasSelectedWords = () => Boolean(window.getSelection()?.toString().trim());

/** Returns the action of a key press. Undefined for keys that the browser should handle. */
function actionOf(event: KeyboardEvent, options: KeyOptions): (() => void) | undefined {
  const { key, shiftKey, altKey } = event;
  const letter = letterOf(event);
  if (!event.metaKey && !event.ctrlKey) {
    if (options.isCropping && !options.isTyping) {
      // If a button such as Cancel has the keyboard focus, Enter clicks this button, and must not apply the crop.
      if (key === 'Enter' && !(event.target as Element).closest?.('button')) return options.applyCrop;
      if (key === 'Escape') return options.cancelCrop;
    }
    const deletes = key === 'Delete' || key === 'Backspace';
    return deletes && !options.isTyping && options.hasSelection ? options.deleteSelection : undefined;
  }
  // Ctrl+A must do nothing. Otherwise, the browser would select the page's text, and Ctrl+C would copy that text
  // instead of the image.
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
    // During a save, Ctrl shortcuts do nothing. The browser's own action must be prevented too, for example saving the
    // page.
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
