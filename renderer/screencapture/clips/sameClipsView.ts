/*
 * Compares two views by kind, and for cloud views by scope as well.
 */
import type { RecorderNavView } from '../../recorder/library/RecorderNav';

const scopeOf = (view: RecorderNavView) => (view.kind === 'cloud' ? view.scope : null);

export const sameClipsView = (a: RecorderNavView, b: RecorderNavView): boolean =>
  a.kind === b.kind && scopeOf(a) === scopeOf(b);
