import { z } from 'zod';
import { keptEntries } from '../foundation/session/keptEntries';
import { text } from '../server/apiSchemas/schemaParts';
import { isDraftPresent, type ReportDraft } from './reportDraft';
import { defaultReportAnswers } from './reportTables';

const answers = z.record(text, text).transform((given) => ({ ...defaultReportAnswers, ...given }));
const { read, keep } = keptEntries('report', z.object({ summary: text, description: text, answers }));

const PLACE = 'unsent';

/**
 * Stores the text of an unsent report, so that it survives a crash of the app. Text that was written without a sign-in
 * is not stored, because the next person at this computer could read it.
 */
export function keepReport({ account, summary, description, answers, submitState }: ReportDraft): void {
  if (account === null) return;
  const isWritten = [summary, description, answers.tried].some((words) => words.trim());
  const isWanted = isWritten && submitState.phase !== 'sent';
  keep(account, PLACE, isWanted ? { summary, description, answers } : null);
}

export function withKeptReport(draft: ReportDraft): ReportDraft {
  if (draft.account === null || isDraftPresent(draft)) return draft;
  return { ...draft, ...read(draft.account, PLACE) };
}
