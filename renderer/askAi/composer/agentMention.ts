import type { AskAiAgent } from '../records/askAiRecords';

/** What stands behind the "@" that a question begins with; null when it begins otherwise. */
export function mentionQuery(draft: string): string | null {
  const [line = ''] = draft.trimStart().split('\n');
  return /^@([\w-]*)$/.exec(line)?.[1] ?? null;
}

export function agentsFor(query: string | null, agents: readonly AskAiAgent[]): AskAiAgent[] {
  if (query === null) return [];
  const words = query.toLowerCase();
  return agents.filter(({ alias, name }) => [alias, name].some((text) => text.toLowerCase().includes(words)));
}

/** The question without the "@" word that has chosen the agent. */
export const withoutMention = (draft: string): string => draft.trimStart().replace(/^@[\w-]*\s?/, '');
