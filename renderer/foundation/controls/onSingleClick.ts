import type { MouseEvent } from 'react';

/**
 * Ignores the second press of a double click, which would repeat or undo the action. Each key press counts, because its
 * `detail` is 0.
 */
export const onSingleClick =
  (work: () => void) =>
  ({ detail }: MouseEvent): void => {
    if (detail < 2) work();
  };
