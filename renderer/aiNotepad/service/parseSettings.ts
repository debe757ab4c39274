/*
 * Checks the responses with the notepad's configuration and preferences: a misfitting
 * configuration is dropped, while misfitting preferences are logged and still returned.
 */
import { configResponse, type NotepadConfig, NotepadPreferences } from '../records/settingsRecords';
import { fittingResponse, validateAnswer } from './validateAnswer';

/** Undefined when the response is invalid. */
export function parseNotepadConfig(response: unknown): NotepadConfig | undefined {
  const fitting = fittingResponse(configResponse, response, 'getConfig');
  if (!fitting) return undefined;
  const { enabled, settings, transcription } = fitting.ai_notepad;
  // Only a literal true enables the notepad, so a missing flag counts as off.
  return { enabled: enabled === true, settings, transcription: transcription ?? null };
}

export const parseNotepadPreferences = (response: unknown): NotepadPreferences | undefined =>
  validateAnswer(NotepadPreferences, response, 'getPreferences');
