import type { AskAiAgent } from '../records/askAiRecords';

/** Returns the text after the "@" while the user is typing a mention at the start of the question. Null otherwise. */
export function mentionQuery(draft: string): string | null {
  const [line = ''] = draft.trimStart().split('\n');
  return /^@([\w-]*)$/.exec(line)?.[1] ?? null;
}

export function agentsFor(query: string | null, agents: readonly AskAiAgent[]): AskAiAgent[] {
  if (query === null) return [];
  const words = query.toLowerCase();
  return agents.filter(({ alias, name }) => [alias, name].some((text) => text.toLowerCase().includes(words)));
}

export const withoutMention = (draft: string): string => draft.trimStart().replace(/^@[\w-]*\s?/, '');
