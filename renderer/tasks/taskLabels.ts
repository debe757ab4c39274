import { translator } from '../foundation/text/translator';

/** Error codes that the server sends when the user may not create tasks. */
export const taskNotAllowedCodes: readonly string[] = ['tasks_not_enabled', 'self_assignment_disabled'];

const taskPriorityLabelKeys: Readonly<Record<string, string>> = {
  normal: 'create_task_priority_normal',
  important: 'create_task_priority_important',
  critical: 'create_task_priority_critical',
};

/** A company's own priorities have no translation and are shown unchanged. */
export function taskPriorityLabel(priority: string): string {
  const key = Object.hasOwn(taskPriorityLabelKeys, priority) ? taskPriorityLabelKeys[priority] : undefined;
  return key ? translator.__(key) : priority;
}
