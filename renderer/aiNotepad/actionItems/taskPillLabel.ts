/*
 * Words the label of a task according to whether it belongs to the user, to somebody with a known
 * name, or to somebody without one.
 */
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { taskAssigneeId } from '../chatOffer/taskAssigneeId';
import type { NotepadActionItem } from '../records/actionItemRecords';

/** Says whose task an action item is. Null when it isn't a task. */
export function taskPillLabel(
  item: Pick<NotepadActionItem, 'task' | 'assignee'>,
  userId: string | number | null | undefined,
): string | null {
  if (!item.task) return null;
  const ownerId = taskAssigneeId(item);
  // `userId` can be a number, so it is compared as text: 7 matches '7'.
  if (ownerId && userId && ownerId === String(userId)) return translator.__('ai_notepad_task_pill_yours');
  // A name of nothing but spaces counts as missing.
  const name = item.assignee?.name?.trim();
  return name ? translateFormat('ai_notepad_task_pill_theirs', { name }) : translator.__('ai_notepad_task_pill_owner');
}
