import { readdirSync, readFileSync } from 'node:fs';

/** The parent of a process; none when it has ended meanwhile. */
function parentOf(id: string): number | null {
  try {
    // The name before it stands in brackets and may hold anything, brackets too.
    return Number(/.*\) \S+ (\d+)/s.exec(readFileSync(`/proc/${id}/stat`, 'utf8'))?.[1]);
  } catch {
    return null;
  }
}

/** Every process that this one has started, and those that they have. */
export function descendantsOf(processId: number): number[] {
  const parents = readdirSync('/proc')
    .filter((name) => /^\d+$/.test(name))
    .map((id) => [Number(id), parentOf(id)] as const);
  const childrenOf = (id: number): number[] =>
    parents.flatMap(([child, parent]) => (parent === id ? [child, ...childrenOf(child)] : []));
  return childrenOf(processId);
}
