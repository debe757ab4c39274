import { useEffect, useRef } from 'react';
import { useDispatch } from 'react-redux';
import { afterPaint } from '../foundation/afterPaint';
import type { AppDispatch } from '../foundation/store/store';
import { restoreLeftRoomDraft } from './drafts/saveLeftRoomDraft';
import { readServerDraftAsync } from './drafts/serverDrafts';

interface ServerDraftSyncProps {
  chatId: string;
  roomId: number | null;
  /**
   * Called when the text in the composer must be replaced. `html` can contain both the composer's and the server's
   * draft. It is empty when the draft was deleted on another device.
   */
  onRestore: (html: string, chatId: string) => void;
}

/** Updates the composer with the draft that the user has written on another device. Renders nothing. */
export function ServerDraftSync({ chatId, roomId, onRestore }: ServerDraftSyncProps) {
  const dispatch = useDispatch<AppDispatch>();
  const restore = useRef(onRestore);
  restore.current = onRestore;

  useEffect(() => {
    dispatch(restoreLeftRoomDraft(chatId, roomId));
    const read = async () => {
      const found = await dispatch(readServerDraftAsync(roomId));
      if (found !== null) restore.current(found, chatId);
    };
    const stop = afterPaint(read);
    // While this window was in the background, the user may have changed the draft on another device. So the draft is
    // loaded again when the window gets focus.
    addEventListener('focus', read);
    return () => {
      stop();
      removeEventListener('focus', read);
    };
  }, [chatId, roomId, dispatch]);

  return null;
}
