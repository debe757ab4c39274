import { useEffect, useSyncExternalStore } from 'react';
import type { Route } from '../navigation/openRoute';

function followRoute(tell: () => void): () => void {
  addEventListener('hashchange', tell);
  return () => removeEventListener('hashchange', tell);
}

/** Returns the part of the address after the "#". */
export const useRoute = (): string => useSyncExternalStore(followRoute, () => location.hash.slice(1) || '/');

/** Goes to another page, which replaces the current page in the browser's history. */
export function Redirect({ to }: { to: Route }): null {
  useEffect(() => location.replace(`#${to}`), [to]);
  return null;
}
