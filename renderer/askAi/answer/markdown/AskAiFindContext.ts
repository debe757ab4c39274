import { createContext, useContext, useState } from 'react';

export interface AskAiFind {
  query: string;
  /** The match that the find bar stands at. */
  activeId: string;
}

/** What is looked for in the answers and questions below. */
export const AskAiFindContext = createContext<AskAiFind>({ query: '', activeId: '' });

let lastScope = 0;

/** What is looked for, and a name that keeps this view's matches apart from those of all others. */
export function useFind(): AskAiFind & { scope: string } {
  const [scope] = useState(() => `askai-find-${++lastScope}`);
  return { ...useContext(AskAiFindContext), scope };
}
