import type { MouseEvent } from 'react';

/**
 * Returns a click handler that ignores the second click of a double click, which would repeat or undo the action. Key
 * presses always count.
 */
export const onSingleClick =
  (work: () => void) =>
  ({ detail }: MouseEvent): void => {
    if (detail < 2) work();
  };
