import type { NotepadActionItem } from '../records/actionItemRecords';
import { taskAssigneeId } from './taskAssigneeId';

/**
 * Other users with tasks from the note. `one`: a user with one task. `many`: a user with several tasks. `owners`: a
 * single user whose name is unknown. `people`: several users.
 */
export type TaskOwners =
  { kind: 'none' } | { kind: 'one' | 'many'; name: string } | { kind: 'owners' } | { kind: 'people'; count: number };

type Item = Pick<NotepadActionItem, 'task' | 'assignee'>;

export function summariseTaskOwners(
  items: readonly Item[],
  currentUserId: string | number | null | undefined,
): TaskOwners {
  const owners = new Map<string, { name: string; count: number }>();
  for (const item of items) {
    const id = item.task ? taskAssigneeId(item) : null;
    if (id === null || id === String(currentUserId)) continue;
    const { name, count } = owners.get(id) ?? { name: '', count: 0 };
    owners.set(id, { name: name || item.assignee?.name?.trim() || '', count: count + 1 });
  }
  const [first] = owners.values();
  if (!first) return { kind: 'none' };
  if (owners.size > 1) return { kind: 'people', count: owners.size };
  if (!first.name) return { kind: 'owners' };
  return { kind: first.count === 1 ? 'one' : 'many', name: first.name };
}
