import { useEffect, useRef } from 'react';
import { useDispatch } from 'react-redux';
import { afterPaint } from '../foundation/afterPaint';
import type { AppDispatch } from '../foundation/store/store';
import { returnDraft } from './drafts/handBackDraft';
import { readServerDraftAsync } from './drafts/serverDrafts';

interface ServerDraftSyncProps {
  chatId: string;
  roomId: number | null;
  /** Replaces the text in the composer. */
  onRestore: (html: string, chatId: string) => void;
}

/** Loads what the user wrote on another device into the open chat. Renders nothing. */
export function ServerDraftSync({ chatId, roomId, onRestore }: ServerDraftSyncProps) {
  const dispatch = useDispatch<AppDispatch>();
  const restore = useRef(onRestore);
  restore.current = onRestore;

  useEffect(() => {
    dispatch(returnDraft(chatId, roomId));
    const read = async () => {
      const found = await dispatch(readServerDraftAsync(roomId));
      if (found !== null) restore.current(found, chatId);
    };
    const stop = afterPaint(read);
    // The user may have changed the draft on another device while this window was in the background, so it is loaded
    // again.
    addEventListener('focus', read);
    return () => {
      stop();
      removeEventListener('focus', read);
    };
  }, [chatId, roomId, dispatch]);

  return null;
}
