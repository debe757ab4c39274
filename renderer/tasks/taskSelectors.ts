/*
 * Reads the task settings; while `config` is null, the user cannot create tasks.
 */
import type { RootState } from '../foundation/store/store';

export const selectTasksConfigStatus = ({ tasks }: RootState) => tasks.configStatus;

export const selectCanCreateTasks = ({ tasks }: RootState): boolean =>
  tasks.config?.enabled === true && tasks.config.canCreate;
