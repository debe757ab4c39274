import { useEffect } from 'react';
import { useDispatch } from 'react-redux';
import type { AppDispatch } from '../../foundation/store/store';
import { flushRoomRead, markRoomReadAsync } from '../reading/readMarking';

/** Marks a room read while the person has its newest messages before their eyes. */
export function useListReadMarking(roomId: number | null, messageCount: number, seesNewest: boolean): void {
  const dispatch = useDispatch<AppDispatch>();

  useEffect(() => {
    if (roomId && messageCount > 0 && seesNewest) dispatch(markRoomReadAsync(roomId));
  }, [dispatch, roomId, messageCount, seesNewest]);

  useEffect(() => {
    if (!roomId) return;
    const flush = () => dispatch(flushRoomRead(roomId));
    const mark = () => seesNewest && dispatch(markRoomReadAsync(roomId));
    window.addEventListener('blur', flush);
    window.addEventListener('focus', mark);
    window.addEventListener('beforeunload', flush);
    return () => {
      window.removeEventListener('blur', flush);
      window.removeEventListener('focus', mark);
      window.removeEventListener('beforeunload', flush);
    };
  }, [dispatch, roomId, seesNewest]);

  useEffect(
    () => () => {
      // The next chat comes first.
      if (roomId) setTimeout(() => dispatch(flushRoomRead(roomId)));
    },
    [dispatch, roomId],
  );
}
