import { isDesktopBuild } from '../../foundation/identity/appIdentity';
import type { RootState } from '../../foundation/store/store';
import { selectCaptureEnabled } from '../selectors/captureSelectors';

/** The text that says why no voice note can be recorded; null when one can. */
export function voiceNoteBlockReason(state: RootState): string | null {
  if (!isDesktopBuild) return 'ai_notepad_dictation_desktop_only';
  return selectCaptureEnabled(state) ? null : 'ai_notepad_prefs_capture_disabled_admin';
}

export const isVoiceNoteAvailable = (state: RootState): boolean => voiceNoteBlockReason(state) === null;
