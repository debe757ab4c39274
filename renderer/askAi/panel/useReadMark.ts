import { useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { useIsPageCovered } from '../../foundation/dialogs/useIsTopDialog';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { onRealtime } from '../../realtime/featureHooks';
import { isUserPresent } from '../../realtime/presence/userActivity';
import { askAiActions } from '../state/askAiSlice';

/** Marks an answer as read when the user can see its end. */
export function useReadMark(isEndShown: boolean): void {
  const dispatch = useDispatch<AppDispatch>();
  const unreadId = useSelector(({ askAi: { conversationId: id, unreadConversationIds: unread } }: RootState) =>
    id && unread.includes(id) ? id : null,
  );
  const isCovered = useIsPageCovered();
  useEffect(() => {
    if (!isEndShown || !unreadId || isCovered) return;
    const mark = () => {
      if (document.visibilityState !== 'visible' || !document.hasFocus() || !isUserPresent()) return;
      dispatch(askAiActions.askAiAnswerRead({ conversationId: unreadId }));
    };
    mark();
    const endBack = onRealtime('personBack', mark);
    window.addEventListener('focus', mark);
    document.addEventListener('visibilitychange', mark);
    return () => {
      endBack();
      window.removeEventListener('focus', mark);
      document.removeEventListener('visibilitychange', mark);
    };
  }, [dispatch, isEndShown, unreadId, isCovered]);
}
