/*
 * Turns the block reason from the capture selector into translated text for the user.
 */
import { isDesktopBuild } from '../../foundation/identity/appIdentity';
import type { RootState } from '../../foundation/store/store';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { selectRecordBlockReason } from '../selectors/captureSelectors';

const NEEDS_DETECTION = 'ai_notepad_record_meeting_needs_detection';

/** Returns the reason why meetings can't be recorded. Null when they can. */
export function selectRecordMeetingRefusal(state: RootState): string | null {
  const reason = selectRecordBlockReason(state, isDesktopBuild);
  // A null reason passes through `&&` unchanged, so null still means that recording is possible.
  if (reason !== NEEDS_DETECTION) return reason && translator.__(reason);
  // Only this reason is formatted with the translated label of a setting.
  return translateFormat(reason, { setting: translator.__('ai_notepad_prefs_detection_label') });
}
