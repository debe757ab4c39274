import type { AskAiAgent } from '../records/askAiRecords';

/** Returns the name of an agent. For an unknown alias such as "sales_ops-bot", this is "Sales Ops Bot". */
export function agentDisplayName(domain: string, agents: readonly AskAiAgent[]): string {
  const known = agents.find(({ alias }) => alias === domain)?.name;
  if (known) return known;
  const words = domain.split(/[_-]+/).filter(Boolean);
  return words.map((word) => word.charAt(0).toUpperCase() + word.slice(1)).join(' ');
}
