import { translator } from '../../foundation/text/translator';

/** Tooltip for a disabled control. Undefined while online. */
export const offlineHint = (isOnline: boolean): string | undefined =>
  isOnline ? undefined : translator.__('ai_notepad_offline_action_hint');
