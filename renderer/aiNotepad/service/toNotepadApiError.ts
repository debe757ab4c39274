/*
 * Turns any failure into an `AiNotepadApiError`; one that already has this type is returned as the
 * same object.
 */
import { readApiFailure } from '../../server/readApiFailure';
import { AiNotepadApiError } from './AiNotepadApiError';

export function toNotepadApiError(failure: unknown, name: string): AiNotepadApiError {
  if (failure instanceof AiNotepadApiError) return failure;
  const read = readApiFailure(failure, name);
  return new AiNotepadApiError(read.code, read.message, read);
}
