import { useEffect, useSyncExternalStore } from 'react';
import type { Route } from '../navigation/openRoute';

function followRoute(tell: () => void): () => void {
  addEventListener('hashchange', tell);
  return () => removeEventListener('hashchange', tell);
}

/** The page that the address names after its "#". */
export const useRoute = (): string => useSyncExternalStore(followRoute, () => location.hash.slice(1) || '/');

/** Leads on, and leaves nothing to go back to. */
export function Redirect({ to }: { to: Route }): null {
  useEffect(() => location.replace(`#${to}`), [to]);
  return null;
}
