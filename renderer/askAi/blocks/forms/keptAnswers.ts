import { atSessionEnd } from '../../../foundation/session/sessionLife';
import type { PlaybookField } from './playbookFields';

/** Input of forms that were not submitted yet. It is kept while the user opens another view. */
const keptAnswers = new Map<string, Record<string, unknown>>();
atSessionEnd(() => keptAnswers.clear());

export const keepAnswers = (form: string, answers: Record<string, unknown>): void =>
  void keptAnswers.set(form, answers);

/** Returns the fields with the user's earlier input as their default values. */
export function withKeptAnswers(form: string, fields: readonly PlaybookField[]): PlaybookField[] {
  const kept = keptAnswers.get(form) ?? {};
  return fields.map((field) => (Object.hasOwn(kept, field.name) ? { ...field, default: kept[field.name] } : field));
}
