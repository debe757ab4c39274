import { translator } from '../../foundation/text/translator';

/** Why a control can't be used; nothing while it can. */
export const offlineHint = (isOnline: boolean): string | undefined =>
  isOnline ? undefined : translator.__('ai_notepad_offline_action_hint');
