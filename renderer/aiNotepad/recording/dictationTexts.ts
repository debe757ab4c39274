/*
 * Supplies user-facing dictation texts: the elapsed time, and a translated message for an error
 * reason, where a reason missing from the table gets the general engine failure message.
 */
import { formatMinutes } from '../../../common/formatElapsed';
import { translator } from '../../foundation/text/translator';

/** For example 0:07. */
export const dictationElapsedLabel: (seconds: number) => string = formatMinutes;

const errorKeys: Record<string, string> = {
  'mic-denied': 'ai_notepad_dictation_mic_denied',
  'meeting-capture-active': 'ai_notepad_dictation_meeting_active',
  'microphone-gone': 'chat_voice_mic_gone',
  'model-missing': 'ai_notepad_dictation_model_missing',
};

export const dictationErrorText = (reason: string): string =>
  translator.__(errorKeys[reason] ?? 'ai_notepad_dictation_engine_failed');
