import { translateFormat } from '../../foundation/text/translateFormat';

/** Says what the user loses by leaving a notebook, and which of the user's notes stay in it. */
export function leaveNotebookMessage(filedCount = 0): string {
  const key = 'ai_notepad_leave_notebook_confirm';
  if (filedCount === 1) return translateFormat(`${key}_filed_one`, {});
  return translateFormat(filedCount > 1 ? `${key}_filed` : key, { count: filedCount });
}
