import { useEffect, useRef, useState } from 'react';
import type { Id } from '../../server/endpoints/pathParts';

export interface RosterLoadState {
  state: 'loading' | 'failed' | 'read';
  onRetry: () => void;
}

/**
 * Loads the members each time the dialog opens. Until they are loaded, the dialog must not say that nobody else has
 * access.
 */
export function useRosterLoader(opened: Id | null | undefined, read: () => Promise<boolean>): RosterLoadState {
  const [state, setState] = useState<RosterLoadState['state']>('loading');
  const latest = useRef(0);
  function begin(): void {
    latest.current += 1;
    const asked = latest.current;
    setState('loading');
    void read().then((isLoaded) => {
      if (asked === latest.current) setState(isLoaded ? 'read' : 'failed');
    });
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs each time the dialog opens
  useEffect(() => {
    if (opened != null) begin();
  }, [opened]);
  return { state, onRetry: begin };
}
