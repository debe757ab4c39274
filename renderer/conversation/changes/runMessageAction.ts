import { busyKey } from '../../foundation/busyKey';
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { toServerRefusal } from '../../server/chatAdapters/failures';
import { messageActionsActions as actions } from './messageActionsSlice';

/** Identifies a message on the server. */
export interface MessageAddress {
  roomId: number;
  serverId: number;
}

interface MessageAction {
  name: 'mark_unread' | 'remove_link_preview';
  tag: string;
  run: (stillSignedIn: () => boolean) => Promise<void>;
  onFailure?: () => void;
}

/**
 * Runs an action on a message, unless the same action is already running for this message. Resolves to true when it
 * succeeds. If it fails, the user sees the reason.
 */
export const runMessageAction =
  ({ roomId, serverId }: MessageAddress, { name, tag, run, onFailure }: MessageAction): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const key = busyKey(name, serverId);
    const isKnown = Number.isFinite(roomId) && Number.isFinite(serverId);
    if (!isKnown || getState().messageActions.busy.includes(key)) return false;
    const stillSignedIn = whileSignedIn(getState);
    dispatch(actions.busyStarted(key));
    try {
      await run(stillSignedIn);
      return true;
    } catch (failure) {
      log.warn(tag, failure);
      if (!stillSignedIn()) return false;
      onFailure?.();
      showToast(toServerRefusal(failure).message ?? 'something_went_wrong', 'error');
      return false;
    } finally {
      if (stillSignedIn()) dispatch(actions.busyFinished(key));
    }
  };
