import { createContext, useContext, useState } from 'react';

export interface AskAiFind {
  query: string;
  /** ID of the match that is currently selected in the find bar. */
  activeId: string;
}

export const AskAiFindContext = createContext<AskAiFind>({ query: '', activeId: '' });

let lastScope = 0;

/** Returns the search text and a prefix that makes the match IDs of this component unique. */
export function useFind(): AskAiFind & { scope: string } {
  const [scope] = useState(() => `askai-find-${++lastScope}`);
  return { ...useContext(AskAiFindContext), scope };
}
