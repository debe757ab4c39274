import { useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { useIsPageCovered } from '../../foundation/dialogs/useIsTopDialog';
import type { AppDispatch } from '../../foundation/store/store';
import { isConversationCovered } from '../../navigation/isConversationCovered';
import { onRealtime } from '../../realtime/featureHooks';
import { flushAllReads, flushRoomRead, markRoomReadAsync } from '../reading/readMarking';

/** Marks a room as read while the user can see its newest messages. */
export function useListReadMarking(roomId: number | null, messageCount: number, isAtNewest: boolean): void {
  const dispatch = useDispatch<AppDispatch>();
  const isBehindPanel = useSelector(isConversationCovered);
  const isCovered = useIsPageCovered() || isBehindPanel;
  const seesNewest = isAtNewest && !isCovered;

  useEffect(() => {
    if (roomId && messageCount > 0 && seesNewest) dispatch(markRoomReadAsync(roomId));
  }, [dispatch, roomId, messageCount, seesNewest]);

  // Marks the room as read as soon as the user stops reading. The server can only mark the whole room, so a later
  // request would include messages that have arrived since.
  useEffect(() => {
    if (!roomId || !seesNewest) return;
    const flush = () => dispatch(flushRoomRead(roomId));
    const mark = () => dispatch(markRoomReadAsync(roomId));
    const endings = [onRealtime('personLeft', flush), onRealtime('personBack', mark)];
    window.addEventListener('blur', flush);
    window.addEventListener('focus', mark);
    return () => {
      for (const end of endings) end();
      window.removeEventListener('blur', flush);
      window.removeEventListener('focus', mark);
      flush();
    };
  }, [dispatch, roomId, seesNewest]);

  useEffect(() => {
    const flushLast = () => dispatch(flushAllReads(true));
    window.addEventListener('beforeunload', flushLast);
    return () => window.removeEventListener('beforeunload', flushLast);
  }, [dispatch]);
}
