import type { Recording } from '../service/recorderRecords';
import type { RecorderActions } from './RecorderActions';

export type { RecorderActions };

export interface RecorderActionsMenuProps {
  rec: Recording;
  handoffs: readonly string[];
  sendToChatAllowed: boolean;
  actions: RecorderActions;
  variant?: 'card' | 'viewer';
}

/** The rows of a recording's menu; the caller draws the menu around them. */
export function RecorderActionsMenu(_props: RecorderActionsMenuProps) {
  return null;
}
