import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import type { Message, Person } from '../company/records';
import { nextNotepadId } from '../notepad/notes';

export interface Task {
  id: number;
  owner: Person;
  title: string;
  description: string;
  dueOn: string | null;
  dueTime: string | null;
  priority: string;
  category: string | null;
  /** The chat message from which the task was created. */
  message: Message | null;
}

const tasksConfig = {
  enabled: true,
  can_create: true,
  priority_enabled: true,
  priorities: ['normal', 'important', 'critical'],
  categories: ['General', 'Follow-up', 'Stores'],
};

export type TasksConfig = typeof tasksConfig;

export const tasksOf = perCompany((_: Company) => ({ tasks: [] as Task[], config: { ...tasksConfig } }));

export function createTask(company: Company, draft: Omit<Task, 'id'>): Task {
  // Takes the id from `nextNotepadId`, because tasks that are created from notes do so too. Otherwise, two tasks could
  // have the same id.
  const task = { ...draft, id: nextNotepadId(company) };
  tasksOf(company).tasks.push(task);
  return task;
}
