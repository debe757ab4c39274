let count = 0;
let changedAt = Number.NEGATIVE_INFINITY;

/**
 * Call this when keys get another meaning although the focus stays, for example when the suggestions over a text field
 * close. Otherwise, a double Enter would choose a suggestion and also send the message.
 */
export function recordViewChange(): void {
  count += 1;
  changedAt = performance.now();
}

/** Returns how often the view has changed, and when it last did. */
export const viewChanges = () => ({ count, changedAt });

/**
 * Contains one object for each view that is open but still loading. Letters and Enter do nothing meanwhile, unless a
 * text field has the focus.
 */
export const loadingViews = new Set<object>();
