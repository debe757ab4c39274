import { useEffect, useRef } from 'react';
import { useDispatch, useStore } from 'react-redux';
import { useIsReachable } from '../../foundation/session/useIsReachable';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { catchUpOpenRoom } from '../history/catchUpOpenRoom';

/** Reads what could not be read as soon as the server can be reached again, also when the push connection has held. */
export function useFailedHistory(chatId: string): void {
  const dispatch = useDispatch<AppDispatch>();
  const { getState } = useStore<RootState>();
  const isReachable = useIsReachable();
  const wasReachable = useRef(isReachable);
  useEffect(() => {
    const isBack = isReachable && !wasReachable.current;
    wasReachable.current = isReachable;
    const hasFailed = getState().chats.byId.get(chatId)?.historyLoadError != null;
    if (isBack && hasFailed) void dispatch(catchUpOpenRoom({ quiet: true }));
  }, [dispatch, getState, chatId, isReachable]);
}
