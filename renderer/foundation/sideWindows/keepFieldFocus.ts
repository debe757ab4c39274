const FIELD = 'input, textarea';

/** Keeps the focus in a text field when the user clicks beside it. */
export function keepFieldFocus(): void {
  document.addEventListener('mousedown', (event) => {
    const isBeside = event.target instanceof Element && !event.target.matches(FIELD);
    if (isBeside && document.activeElement?.matches(FIELD)) event.preventDefault();
  });
}
