import { type ReactNode, useLayoutEffect } from 'react';

/** Calls `onDrawn` when the content has been rendered. */
export function DrawnNotifier({ onDrawn, children }: { onDrawn: () => void; children: ReactNode }) {
  useLayoutEffect(onDrawn, [onDrawn]);
  return children;
}
