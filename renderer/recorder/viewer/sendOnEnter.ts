import type { KeyboardEvent } from 'react';

/** Enter sends, with Shift it begins a line; one that ends the choosing of a character does neither. */
export const sendOnEnter = (send: () => void) => (event: KeyboardEvent) => {
  if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
  event.preventDefault();
  send();
};
