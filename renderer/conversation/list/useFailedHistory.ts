import { useDispatch, useStore } from 'react-redux';
import { useRetryAfterOutage } from '../../foundation/session/useRetryAfterOutage';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { catchUpOpenRoom } from '../history/catchUpOpenRoom';

/**
 * Loads a chat again after a failure, as soon as the server can be reached. Doesn't wait for a new push connection,
 * because the old one may have survived the outage.
 */
export function useFailedHistory(chatId: string): void {
  const dispatch = useDispatch<AppDispatch>();
  const { getState } = useStore<RootState>();
  useRetryAfterOutage(() => {
    const hasFailed = getState().chats.byId.get(chatId)?.historyLoadError != null;
    if (hasFailed) void dispatch(catchUpOpenRoom({ quiet: true }));
  });
}
