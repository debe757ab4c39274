import { sendMessage } from '../chat/changeMessages';
import { directRoom } from '../chat/changeRooms';
import type { Company } from '../company/Company';
import type { Message, Person } from '../company/records';
import { type ActionItem, nextNotepadId, notepadOf } from '../notepad/notes';

/** Returns the metadata that makes clients show a message as a task card instead of text. */
const noticeOf = ({ taskId, title, dueOn, note }: ActionItem) => ({
  metadata: {
    kind: 'ai_notepad_task',
    task_id: taskId,
    title,
    due_on: dueOn,
    from_user_id: note.owner.id,
    note_id: note.id,
    note_title: note.title,
  },
});

/**
 * Returns the metadata that makes clients show a message as a task card. Finds the task by its title. Empty when there
 * is none.
 */
export function noticeByTitle(company: Company, title: string): object {
  const items = [...notepadOf(company).notes.values()].flatMap((note) => note.items);
  const item = items.find((each) => each.title === title && each.taskId !== null);
  return item ? noticeOf(item) : {};
}

/**
 * Creates a task for an action item. If the item is assigned to someone other than `from`, sends them a message about
 * the task, and returns this message.
 */
export function makeTaskOf(company: Company, item: ActionItem, from: Person): Message | null {
  item.taskId = nextNotepadId(company);
  const { assignee } = item;
  if (!assignee || assignee === from) return null;
  const { room } = directRoom(company, from, assignee);
  return sendMessage(company, room, from, { text: `Task: ${item.title}`, extras: () => noticeOf(item) });
}
