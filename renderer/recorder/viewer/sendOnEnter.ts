import type { KeyboardEvent } from 'react';

/**
 * Enter sends the text, and Shift+Enter begins a new line. An Enter that confirms a character of an input method does
 * neither.
 */
export const sendOnEnter = (send: () => void) => (event: KeyboardEvent) => {
  if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
  event.preventDefault();
  send();
};
