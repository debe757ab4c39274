import { atSessionEnd } from '../../../foundation/session/sessionLife';
import type { PlaybookField } from './playbookFields';

/** The user's input in forms, kept until the sign-out. Otherwise, it would be lost when the user opens another view. */
const answersByForm = new Map<string, Record<string, unknown>>();
atSessionEnd(() => answersByForm.clear());

export const saveFormAnswers = (form: string, answers: Record<string, unknown>): void =>
  void answersByForm.set(form, answers);

/** Returns the fields with the user's earlier input as their default values. */
export function withSavedFormAnswers(form: string, fields: readonly PlaybookField[]): PlaybookField[] {
  const kept = answersByForm.get(form) ?? {};
  return fields.map((field) => (Object.hasOwn(kept, field.name) ? { ...field, default: kept[field.name] } : field));
}
