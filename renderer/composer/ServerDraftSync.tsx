import { useEffect, useRef } from 'react';
import { useDispatch } from 'react-redux';
import { editorHtmlToMarkup } from '../foundation/messageText/editorHtml';
import type { AppDispatch } from '../foundation/store/store';
import { readServerDraftAsync } from './drafts/serverDrafts';
import type { TypedDraft } from './TypedDraft';

interface ServerDraftSyncProps {
  chatId: string;
  roomId: number | null;
  draft: TypedDraft;
  /** Takes the place of what is written. */
  onRestore: (html: string) => void;
}

const bodyOf = (html: string) => editorHtmlToMarkup(html).body;

/** Brings what the person wrote on another device into the chat that was opened. Shows nothing. */
export function ServerDraftSync({ chatId, roomId, draft, onRestore }: ServerDraftSyncProps) {
  const dispatch = useDispatch<AppDispatch>();
  const restore = useRef(onRestore);
  restore.current = onRestore;

  // biome-ignore lint/correctness/useExhaustiveDependencies: asked once for each chat that is opened
  useEffect(() => {
    const opened = draft.html;
    let isOpen = true;
    const read = async () => {
      const found = await dispatch(readServerDraftAsync(roomId, { boxHtml: () => draft.html }));
      // What was typed meanwhile is newer than any answer.
      if (!isOpen || found === null || draft.html !== opened) return;
      if (bodyOf(found) !== bodyOf(opened)) restore.current(found);
    };
    void read();
    return () => {
      isOpen = false;
    };
  }, [chatId, roomId, draft, dispatch]);

  return null;
}
