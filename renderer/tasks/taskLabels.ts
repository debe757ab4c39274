import { translator } from '../foundation/text/translator';

/** With these the server says that the person may make no tasks at all. */
export const taskNotAllowedCodes: readonly string[] = ['tasks_not_enabled', 'self_assignment_disabled'];

const taskPriorityLabelKeys: Readonly<Record<string, string>> = {
  normal: 'create_task_priority_normal',
  important: 'create_task_priority_important',
  critical: 'create_task_priority_critical',
};

/** A company may have priorities of its own: they are shown as they are. */
export function taskPriorityLabel(priority: string): string {
  const key = Object.hasOwn(taskPriorityLabelKeys, priority) ? taskPriorityLabelKeys[priority] : undefined;
  return key ? translator.__(key) : priority;
}
