import { translator } from '../../foundation/text/translator';

/** "0:07" */
export function dictationElapsedLabel(seconds: number): string {
  const whole = Math.max(0, Math.floor(seconds));
  return `${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, '0')}`;
}

const errorKeys: Record<string, string> = {
  'mic-denied': 'ai_notepad_dictation_mic_denied',
  'meeting-capture-active': 'ai_notepad_dictation_meeting_active',
  'model-missing': 'ai_notepad_dictation_model_missing',
};

export const dictationErrorText = (reason: string): string =>
  translator.__(errorKeys[reason] ?? 'ai_notepad_dictation_engine_failed');
