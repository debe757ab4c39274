import { z } from 'zod';
import { keptEntries } from '../foundation/session/keptEntries';
import { text } from '../server/apiSchemas/schemaParts';
import { isDraftPresent, type ReportDraft } from './reportDraft';
import { defaultReportAnswers } from './reportTables';

const answers = z.record(text, text).transform((given) => ({ ...defaultReportAnswers, ...given }));
const { read, keep } = keptEntries('report', z.object({ summary: text, description: text, answers }));

const PLACE = 'unsent';
/** What somebody has written before they signed in is theirs afterwards. */
const NOBODY = '';

/** Who reports a crash may meet the next one in the middle of it: the words outlive the page until they are sent. */
export function keepReport({ account, summary, description, answers, submitState }: ReportDraft): void {
  const isWritten = [summary, description, answers.tried].some((words) => words.trim());
  const isWanted = isWritten && submitState.phase !== 'sent';
  keep(account ?? NOBODY, PLACE, isWanted ? { summary, description, answers } : null);
  if (account !== null) keep(NOBODY, PLACE, null);
}

export function withKeptReport(draft: ReportDraft): ReportDraft {
  if (isDraftPresent(draft)) return draft;
  return { ...draft, ...(read(draft.account ?? NOBODY, PLACE) ?? read(NOBODY, PLACE)) };
}
