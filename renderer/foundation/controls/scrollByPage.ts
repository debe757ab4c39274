import { isComposing } from './isComposing';

/**
 * Scrolls the messages when the user presses Page Up or Page Down in the text field below them. The browser would only
 * move the cursor, unless the text is long enough to scroll. Returns true when it has scrolled.
 */
export function scrollByPage(event: KeyboardEvent, messages: HTMLElement | null): boolean {
  const { key, target, shiftKey, defaultPrevented } = event;
  if (!messages || !(target instanceof HTMLElement)) return false;
  if (!['PageUp', 'PageDown'].includes(key) || shiftKey || defaultPrevented || isComposing(event)) return false;
  if (target.scrollHeight > target.clientHeight) return false;
  messages.scrollBy({ top: (key === 'PageUp' ? -0.875 : 0.875) * messages.clientHeight });
  return true;
}
