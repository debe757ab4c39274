import { useLayoutEffect, useRef, useState } from 'react';

/** Functions that stay the same while what they do changes: a view of hundreds of events isn't drawn anew for them. */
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
