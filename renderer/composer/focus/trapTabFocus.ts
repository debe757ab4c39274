import type { KeyboardEvent as ReactKeyboardEvent } from 'react';

const FOCUSABLE = [
  'button:not([disabled])',
  'input:not([disabled])',
  'select:not([disabled])',
  'textarea:not([disabled])',
  '[href]',
  '[tabindex]:not([tabindex="-1"])',
].join(',');

/**
 * Types of inputs that have several parts, for example day and month. Tab moves between the parts, so it doesn't always
 * leave the input.
 */
const DATE_INPUTS = ['date', 'time', 'datetime-local'];

/** Closes a popover when the user tabs out of it, and returns keyboard focus to the element that opened it. */
export function trapTabFocus(
  event: Pick<ReactKeyboardEvent | KeyboardEvent, 'key' | 'shiftKey' | 'preventDefault'>,
  container: HTMLElement | null | undefined,
  returnId: string,
  close: () => void,
): boolean {
  const focused = document.activeElement;
  if (event.key !== 'Tab' || !container) return false;
  if (focused instanceof HTMLInputElement && DATE_INPUTS.includes(focused.type)) return false;
  const controls = container.querySelectorAll<HTMLElement>(FOCUSABLE);
  if (controls.length === 0 || focused !== controls[event.shiftKey ? 0 : controls.length - 1]) return false;
  event.preventDefault();
  close();
  document.getElementById(returnId)?.focus();
  return true;
}
