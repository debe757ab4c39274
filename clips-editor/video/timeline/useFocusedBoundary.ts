import { type RefObject, useEffect, useEffectEvent, useState } from 'react';
import { type BoundaryRef, type CutBoundary, isSameBoundary } from '../segments/cutBoundaries';

export interface FocusedBoundary {
  boundary: CutBoundary | null;
  onFocus: (boundary: BoundaryRef) => void;
  onBlur: () => void;
}

/**
 * Tracks the edge that has the keyboard focus. Consecutive moves by keyboard form one undo step, which ends when the
 * edge loses the focus, if not earlier.
 */
export function useFocusedBoundary(
  boundaries: CutBoundary[],
  isDragged: boolean,
  onGestureEnd: () => void,
  bar: RefObject<HTMLElement | null>,
): FocusedBoundary {
  const [focused, setFocused] = useState<BoundaryRef | null>(null);
  const boundary = boundaries.find(({ ref }) => isSameBoundary(ref, focused)) ?? null;

  /** Called when the focused edge disappears, because a removed element fires no `blur` event. */
  const forget = useEffectEvent(() => {
    setFocused(null);
    if (isDragged) return;
    onGestureEnd();
    // The edge has disappeared, because the user has moved it to the start or end of the video with a key, or has
    // undone the cut. The selection handle on the same side gets the keyboard focus instead.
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
