const fields = 'textarea, select, input:not([type="range"], [type="checkbox"], [type="radio"], [type="button"])';

/** Whether an element takes the keys for itself: a field, a choice, or text that can be edited. */
export const isTypingIn = (target: EventTarget | null): target is HTMLElement =>
  target instanceof HTMLElement && (target.isContentEditable || target.matches(fields));
