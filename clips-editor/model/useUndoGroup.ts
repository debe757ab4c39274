import { useEffect, useRef } from 'react';

/**
 * Groups the changes from a slider or field into one undo step, until `end` is called or the selection changes. A new
 * selection removes the field, which then sends no `blur` event.
 */
export function useUndoGroup(snapshot: () => void, selection: string) {
  const isRunning = useRef(false);
  const end = () => {
    isRunning.current = false;
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: ends when the selection changes
  useEffect(() => end, [selection]);
  return {
    /** Must be called before each change. The first call starts the undo step. */
    goOn() {
      if (!isRunning.current) snapshot();
      isRunning.current = true;
    },
    end,
  };
}
