/*
 * Feeds one message announcer from two sources: the `messageArrived` event and the chat's failed
 * messages in the store. The announcer is created anew for each chat and kept in a ref, so that
 * both effects can reach it. The texts it returns through `say` become the state that `Announcer`
 * renders.
 */
import { useEffect, useRef, useState } from 'react';
import { useSelector, useStore } from 'react-redux';
import { Announcer, nothingSaid } from '../../foundation/controls/Announcer';
import type { RootState } from '../../foundation/store/store';
import { onRealtime } from '../../realtime/featureHooks';
import { createMessageAnnouncer, type MessageAnnouncer } from './createMessageAnnouncer';

/**
 * Announces new messages of the open chat to screen readers, and also the user's own messages that could not be sent.
 */
export function ChatAnnouncer({ chatId }: { chatId: string }) {
  const { getState } = useStore<RootState>();
  const [announcement, setAnnouncement] = useState(nothingSaid);
  const news = useRef<MessageAnnouncer | null>(null);
  const failed = useSelector((state: RootState) => state.failedMessages.failedMessagesChats[chatId]);
  // Starts with the failures present at the first rendering, so these are not announced.
  const known = useRef(failed);

  useEffect(() => {
    // The count rises with each text, so two equal texts in a row still differ.
    const say = (text: string) => setAnnouncement(({ count }) => ({ text, count: count + 1 }));
    const current = createMessageAnnouncer(getState, say);
    news.current = current;
    const leave = onRealtime('messageArrived', (message) => {
      if (message.chatId === chatId) current.arrived(message.key);
    });
    return () => {
      leave();
      current.end();
    };
  }, [getState, chatId]);

  useEffect(() => {
    const before = known.current ?? [];
    known.current = failed;
    for (const entry of failed ?? []) if (!before.includes(entry)) news.current?.failed(entry.msgObj.id);
  }, [failed]);
  return <Announcer {...announcement} />;
}
