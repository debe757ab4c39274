import { useEffect, useRef } from 'react';

/**
 * Changes that follow a slider or a field, and are undone as one. They also end when something else is changed: a field that
 * goes with its selection doesn't tell that it lost the focus.
 */
export function useLiveRun(snapshot: () => void, selection: string) {
  const isRunning = useRef(false);
  const end = () => {
    isRunning.current = false;
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: it ends with the selection
  useEffect(() => end, [selection]);
  return {
    /** Called before each of the run's changes. */
    goOn() {
      if (!isRunning.current) snapshot();
      isRunning.current = true;
    },
    end,
  };
}
