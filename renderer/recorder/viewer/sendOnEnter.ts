import type { KeyboardEvent } from 'react';

/**
 * Enter sends the text, and Shift+Enter begins a new line. Ignores an Enter that only confirms a character, for example
 * in Japanese.
 */
export const sendOnEnter = (send: () => void) => (event: KeyboardEvent) => {
  if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
  event.preventDefault();
  send();
};
