import { useLayoutEffect, useRef, useState } from 'react';

/**
 * Returns functions that stay the same objects, but always call the latest version. A view with hundreds of events
 * therefore isn't rendered again when only its functions change.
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
