import { useRef, useState } from 'react';

// biome-ignore lint/suspicious/noExplicitAny: the caller's own functions keep their types
type Actions = Record<string, (...values: any[]) => unknown>;

/** The same functions at every drawing, each of which runs the latest of its name: what gets them isn't drawn anew. */
export function useStableActions<Given extends Actions>(actions: Given): Given {
  const latest = useRef(actions);
  latest.current = actions;
  const [stable] = useState(() => {
    const names = Object.keys(actions) as (keyof Given)[];
    return Object.fromEntries(names.map((name) => [name, (...values: unknown[]) => latest.current[name]?.(...values)]));
  });
  return stable as Given;
}
