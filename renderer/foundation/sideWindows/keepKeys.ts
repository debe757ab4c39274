const FIELD = 'input, textarea';

/** Whoever is writing goes on, whatever they press beside their text. */
export function keepKeys(): void {
  document.addEventListener('mousedown', (event) => {
    const isBeside = event.target instanceof Element && !event.target.matches(FIELD);
    if (isBeside && document.activeElement?.matches(FIELD)) event.preventDefault();
  });
}
