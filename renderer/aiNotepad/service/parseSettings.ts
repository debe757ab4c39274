import { configAnswer, type NotepadConfig, NotepadPreferences } from '../records/settingsRecords';
import { fittingAnswer, validateAnswer } from './validateAnswer';

/** Nothing when the answer has another shape. */
export function parseNotepadConfig(answer: unknown): NotepadConfig | undefined {
  const fitting = fittingAnswer(configAnswer, answer, 'getConfig');
  if (!fitting) return undefined;
  const { enabled, settings, transcription } = fitting.ai_notepad;
  return { enabled: enabled === true, settings, transcription: transcription ?? null };
}

export const parseNotepadPreferences = (answer: unknown): NotepadPreferences | undefined =>
  validateAnswer(NotepadPreferences, answer, 'getPreferences');
