import type { MouseEvent } from 'react';

/**
 * Prevents a click on an option from taking the keyboard focus away from the text being typed. Form fields still get
 * the focus, because they need it.
 */
export function keepFocus(event: MouseEvent): void {
  if (!(event.target as Element).closest('input, select, textarea')) event.preventDefault();
}
