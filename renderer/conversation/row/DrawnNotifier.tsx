import { type ReactNode, useLayoutEffect } from 'react';

/** Tells when its content stands in the page. */
export function DrawnNotifier({ onDrawn, children }: { onDrawn: () => void; children: ReactNode }) {
  useLayoutEffect(onDrawn, [onDrawn]);
  return children;
}
