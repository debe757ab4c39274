import { useEffect, useRef } from 'react';
import { useDispatch, useSelector, useStore } from 'react-redux';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { catchUpOpenRoom } from '../history/catchUpOpenRoom';

/** Reads what could not be read as soon as the server can be reached again, also when the push connection has held. */
export function useFailedHistory(chatId: string): void {
  const dispatch = useDispatch<AppDispatch>();
  const { getState } = useStore<RootState>();
  const isReachable = useSelector(({ navigation, common }: RootState) => navigation.isOnline && !common.serverDown);
  const wasReachable = useRef(isReachable);
  useEffect(() => {
    const isBack = isReachable && !wasReachable.current;
    wasReachable.current = isReachable;
    const hasFailed = getState().chats.byId.get(chatId)?.historyLoadError != null;
    if (isBack && hasFailed) void dispatch(catchUpOpenRoom({ quiet: true }));
  }, [dispatch, getState, chatId, isReachable]);
}
