import { selectMyActionItems } from '../aiNotepad/notepadSelectors';
import type { NotepadActionItem } from '../aiNotepad/records/actionItemRecords';
import type { RootState } from '../foundation/store/store';

type TaskId = number | string;

export const isOfTask = ({ task }: NotepadActionItem, taskId: TaskId): boolean =>
  Boolean(task) && String(task?.id) === String(taskId);

/** Returns the action item of a task, if it is among the user's loaded items. */
export const findTaskActionItem = (state: RootState, taskId: TaskId): NotepadActionItem | undefined =>
  selectMyActionItems(state).find((item) => isOfTask(item, taskId));

export const isTaskActionItemDone = (item: NotepadActionItem | undefined): boolean =>
  item?.status === 'completed' || item?.done === true || item?.task?.status === 'completed';
