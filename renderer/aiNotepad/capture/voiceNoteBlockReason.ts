import { isDesktopBuild } from '../../foundation/identity/appIdentity';
import type { RootState } from '../../foundation/store/store';
import { selectCaptureEnabled } from '../selectors/captureSelectors';

/** Returns the translation key of the reason why voice notes can't be recorded. Null when they can. */
export function voiceNoteBlockReason(state: RootState): string | null {
  if (!isDesktopBuild) return 'ai_notepad_dictation_desktop_only';
  return selectCaptureEnabled(state) ? null : 'ai_notepad_prefs_capture_disabled_admin';
}

export const isVoiceNoteAvailable = (state: RootState): boolean => voiceNoteBlockReason(state) === null;
