import { useLayoutEffect, useRef, useState } from 'react';

/**
 * Returns functions that never change, but always call the latest version of `actions`. Otherwise, a view with hundreds
 * of events would be rendered again whenever one of its functions changes.
 */
export function useStableActions<Actions extends object>(actions: Actions): Actions {
  const latest = useRef(actions);
  useLayoutEffect(() => {
    latest.current = actions;
  });
  const [steady] = useState(() => {
    const call =
      (name: keyof Actions) =>
      (...values: unknown[]) =>
        (latest.current[name] as (...given: unknown[]) => unknown)(...values);
    return Object.fromEntries(Object.keys(actions).map((name) => [name, call(name as keyof Actions)])) as Actions;
  });
  return steady;
}
