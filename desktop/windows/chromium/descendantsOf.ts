import { readdirSync, readFileSync } from 'node:fs';

/** Returns the parent of a process. Null when the process has ended. */
function parentOf(id: string): number | null {
  try {
    // In the process's `stat` file, the parent's ID comes after the program's name, which is in brackets. The name
    // itself can contain brackets, so only the last one counts.
    return Number(/.*\) \S+ (\d+)/s.exec(readFileSync(`/proc/${id}/stat`, 'utf8'))?.[1]);
  } catch {
    return null;
  }
}

export function descendantsOf(processId: number): number[] {
  const parents = readdirSync('/proc')
    .filter((name) => /^\d+$/.test(name))
    .map((id) => [Number(id), parentOf(id)] as const);
  const childrenOf = (id: number): number[] =>
    parents.flatMap(([child, parent]) => (parent === id ? [child, ...childrenOf(child)] : []));
  return childrenOf(processId);
}
