import type { MouseEvent } from 'react';

/** For what a double click must not do twice, or undo with its second press. The keyboard counts no clicks. */
export const onSingleClick =
  (work: () => void) =>
  ({ detail }: MouseEvent): void => {
    if (detail < 2) work();
  };
