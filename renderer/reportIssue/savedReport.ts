import { z } from 'zod';
import { savedEntries } from '../foundation/session/savedEntries';
import { text } from '../server/apiSchemas/schemaParts';
import { isDraftPresent, type ReportDraft } from './reportDraft';
import { defaultReportAnswers } from './reportTables';

const answers = z.record(text, text).transform((given) => ({ ...defaultReportAnswers, ...given }));
const { read, keep } = savedEntries('report', z.object({ summary: text, description: text, answers }));

const PLACE = 'unsent';

/**
 * Stores the text of an unsent report, so that it survives a crash of the app. Text that was written without a sign-in
 * is not stored, because the next person at this computer could read it.
 */
export function saveReportDraft({ account, summary, description, answers, submitState }: ReportDraft): void {
  if (account === null) return;
  const isWritten = [summary, description, answers.tried].some((words) => words.trim());
  const isWanted = isWritten && submitState.phase !== 'sent';
  keep(account, PLACE, isWanted ? { summary, description, answers } : null);
}

export function withSavedReport(draft: ReportDraft): ReportDraft {
  if (draft.account === null || isDraftPresent(draft)) return draft;
  return { ...draft, ...read(draft.account, PLACE) };
}
