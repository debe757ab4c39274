let count = 0;
let changedAt = Number.NEGATIVE_INFINITY;

/**
 * Keys mean something else from now on. Every move of the focus counts by itself; what changes under the keys without one,
 * such as a list that closes over an input, says so here.
 */
export function viewHasChanged(): void {
  count += 1;
  changedAt = performance.now();
}

/** How often the view has changed, and when last. */
export const viewChanges = () => ({ count, changedAt });

/** Each stands for a view that is drawn, but has nothing to show yet. */
export const comingViews = new Set<object>();
