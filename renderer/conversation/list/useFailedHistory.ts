import { useDispatch, useStore } from 'react-redux';
import { useRetryAfterOutage } from '../../foundation/session/useRetryAfterOutage';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { catchUpOpenRoom } from '../history/catchUpOpenRoom';

/** Reads what could not be read as soon as the server can be reached again, also when the push connection has held. */
export function useFailedHistory(chatId: string): void {
  const dispatch = useDispatch<AppDispatch>();
  const { getState } = useStore<RootState>();
  useRetryAfterOutage(() => {
    const hasFailed = getState().chats.byId.get(chatId)?.historyLoadError != null;
    if (hasFailed) void dispatch(catchUpOpenRoom({ quiet: true }));
  });
}
