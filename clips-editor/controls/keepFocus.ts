import type { MouseEvent } from 'react';

/** Choosing something must not end the typing of a text; a field needs the focus to work. */
export function keepFocus(event: MouseEvent): void {
  if (!(event.target as Element).closest('input, select, textarea')) event.preventDefault();
}
