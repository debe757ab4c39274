const fields = 'textarea, select, input:not([type="range"], [type="checkbox"], [type="radio"], [type="button"])';

/**
 * True when the element needs typed letters itself, for example a text field or a list. False for sliders, checkboxes
 * and buttons.
 */
export const isTypingIn = (target: EventTarget | null): target is HTMLElement =>
  target instanceof HTMLElement && (target.isContentEditable || target.matches(fields));
