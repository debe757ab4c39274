import type { AskAiAgent } from '../records/askAiRecords';

/** How the agent is called that goes by this alias: "sales_ops-bot" is "Sales Ops Bot" while nobody knows better. */
export function agentDisplayName(domain: string, agents: readonly AskAiAgent[]): string {
  const known = agents.find(({ alias }) => alias === domain)?.name;
  if (known) return known;
  const words = domain.split(/[_-]+/).filter(Boolean);
  return words.map((word) => word.charAt(0).toUpperCase() + word.slice(1)).join(' ');
}
