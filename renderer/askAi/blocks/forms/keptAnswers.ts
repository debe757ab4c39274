import { atSessionEnd } from '../../../foundation/session/sessionLife';
import type { PlaybookField } from './playbookFields';

/** The user's input in forms, kept until the sign-out. Otherwise, it would be lost when the user opens another view. */
const keptAnswers = new Map<string, Record<string, unknown>>();
atSessionEnd(() => keptAnswers.clear());

export const keepAnswers = (form: string, answers: Record<string, unknown>): void =>
  void keptAnswers.set(form, answers);

/** Returns the fields with the user's earlier input as their default values. */
export function withKeptAnswers(form: string, fields: readonly PlaybookField[]): PlaybookField[] {
  const kept = keptAnswers.get(form) ?? {};
  return fields.map((field) => (Object.hasOwn(kept, field.name) ? { ...field, default: kept[field.name] } : field));
}
