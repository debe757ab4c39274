/**
 * Call this when a text field shows another text. Otherwise, Ctrl+Z could insert words that were deleted in the earlier
 * text. Chromium clears the history of a field that is moved, even to its own position.
 */
export const clearUndoHistory = (field: HTMLElement): void =>
  field.parentElement?.moveBefore?.(field, field.nextSibling);
