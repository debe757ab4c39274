import { atSessionEnd } from '../../../foundation/session/sessionLife';
import type { PlaybookField } from './playbookFields';

/** What was filled in and not sent, by form: it outlasts a look at another view. */
const keptAnswers = new Map<string, Record<string, unknown>>();
atSessionEnd(() => keptAnswers.clear());

export const keepAnswers = (form: string, answers: Record<string, unknown>): void =>
  void keptAnswers.set(form, answers);

/** The fields, filled in as they were left. */
export function withKeptAnswers(form: string, fields: readonly PlaybookField[]): PlaybookField[] {
  const kept = keptAnswers.get(form) ?? {};
  return fields.map((field) => (Object.hasOwn(kept, field.name) ? { ...field, default: kept[field.name] } : field));
}
