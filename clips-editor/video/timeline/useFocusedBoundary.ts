import { type RefObject, useEffect, useEffectEvent, useState } from 'react';
import { type BoundaryRef, type CutBoundary, isSameBoundary } from '../segments/cutBoundaries';

export interface FocusedBoundary {
  boundary: CutBoundary | null;
  onFocus: (boundary: BoundaryRef) => void;
  onBlur: () => void;
}

/** The boundary that has the keyboard. What was changed on it is one change, which ends when it loses the focus. */
export function useFocusedBoundary(
  boundaries: CutBoundary[],
  isDragged: boolean,
  onGestureEnd: () => void,
  bar: RefObject<HTMLElement | null>,
): FocusedBoundary {
  const [focused, setFocused] = useState<BoundaryRef | null>(null);
  const boundary = boundaries.find(({ ref }) => isSameBoundary(ref, focused)) ?? null;

  /** An element that is taken away tells nobody that it loses the focus. */
  const forget = useEffectEvent(() => {
    setFocused(null);
    if (isDragged) return;
    onGestureEnd();
    // A key moved it to the clip's end, where no boundary is; the keyboard goes on at the handle of that side.
    bar.current?.querySelector<HTMLElement>(`[data-edge="${focused?.edge}"]`)?.focus();
  });
  const isGone = focused !== null && boundary === null;
  useEffect(() => {
    if (isGone) forget();
  }, [isGone]);

  const onBlur = () => {
    setFocused(null);
    onGestureEnd();
  };
  return { boundary, onFocus: setFocused, onBlur };
}
