import { useLayoutEffect, useMemo, useRef } from 'react';

/**
 * The same functions each time, which do what the latest ones do: a tool bar that got them isn't drawn again with every
 * movement of the pointer.
 */
// biome-ignore lint/suspicious/noExplicitAny: whatever each of them takes
export function useStableActions<Actions extends Record<string, (...values: any[]) => unknown>>(
  actions: Actions,
): Actions {
  const latest = useRef(actions);
  useLayoutEffect(() => {
    latest.current = actions;
  });
  return useMemo(() => {
    const call = (name: string) => [name, (...values: unknown[]) => latest.current[name]?.(...values)];
    return Object.fromEntries(Object.keys(latest.current).map(call)) as Actions;
  }, []);
}
