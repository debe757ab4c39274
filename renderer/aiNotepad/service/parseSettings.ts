import { configAnswer, type NotepadConfig, NotepadPreferences } from '../records/settingsRecords';
import { fittingAnswer, validateAnswer } from './validateAnswer';

/** Undefined when the response is invalid. */
export function parseNotepadConfig(answer: unknown): NotepadConfig | undefined {
  const fitting = fittingAnswer(configAnswer, answer, 'getConfig');
  if (!fitting) return undefined;
  const { enabled, settings, transcription } = fitting.ai_notepad;
  return { enabled: enabled === true, settings, transcription: transcription ?? null };
}

export const parseNotepadPreferences = (answer: unknown): NotepadPreferences | undefined =>
  validateAnswer(NotepadPreferences, answer, 'getPreferences');
