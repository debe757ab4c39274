/*
 * Connects the task form to the store. The form's values come from the `tasks` slice, and its
 * edits, cancelling and submitting go back as dispatched actions. After a successful submit, a
 * toast offers a link to the task. Until there is a config, the form has no priority field and no
 * categories.
 */
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch, RootState } from '../foundation/store/store';
import { showToast } from '../foundation/utils/showToast';
import { CreateTaskModal } from './CreateTaskModal';
import { createTaskAsync } from './createTaskAsync';
import { openTasksInWeb } from './openTasksInWeb';
import { closeTaskComposer, saveTaskForm } from './savedTask';
import { TaskCreatedToast } from './TaskCreatedToast';
import type { TaskInput } from './tasksSlice';

/**
 * Applies only to the usual success toast. The toast about an earlier attempt stays until it is
 * closed, because the user's later changes are missing in that task.
 */
const SHOWN_FOR = 6000;

export function TaskComposerHost() {
  const dispatch = useDispatch<AppDispatch>();
  const { config, composer } = useSelector(({ tasks }: RootState) => tasks);
  const submit = async (input: TaskInput) => {
    const task = await dispatch(createTaskAsync(input));
    // Null means that no task was created. The dialog shows the error, so there is no toast.
    if (!task) return;
    const view = () => dispatch(openTasksInWeb(task.urlInApp));
    if (task.isAsFirstSent) {
      showToast(<TaskCreatedToast textKey="create_task_created_before" onView={view} />, 'info', { autoClose: false });
    } else showToast(<TaskCreatedToast onView={view} />, 'success', { autoClose: SHOWN_FOR });
  };
  return (
    <CreateTaskModal
      // A new key resets the form for each task.
      key={composer.idempotencyKey}
      isOpen={composer.open}
      draft={composer.draft}
      written={composer.input}
      priorityEnabled={config?.priorityEnabled ?? false}
      priorities={config?.priorities ?? []}
      categories={config?.categories ?? []}
      submitting={composer.submitting}
      errorKey={composer.errorKey}
      onWrite={(input) => dispatch(saveTaskForm(input))}
      onCancel={() => dispatch(closeTaskComposer())}
      onSubmit={(input) => void submit(input)}
    />
  );
}
