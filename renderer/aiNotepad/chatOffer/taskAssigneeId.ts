import type { NotepadActionItem } from '../records/actionItemRecords';

/** Null when the task has no known owner. */
export function taskAssigneeId({ task, assignee }: Pick<NotepadActionItem, 'task' | 'assignee'>): string | null {
  const id = task?.assignee_user_id ?? assignee?.user_id ?? assignee?.id;
  return id == null ? null : String(id);
}
