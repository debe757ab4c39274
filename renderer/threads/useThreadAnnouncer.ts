import { useEffect, useRef, useState } from 'react';
import { newReplyFromLabel } from '../chats/wording/threadLabels';
import { type Announcement, nothingSaid } from '../foundation/controls/Announcer';
import type { ThreadMessage } from '../server/chatAdapters/records';
import { messageIdentities } from './threadMessages';

/** Announces new replies from other people to screen readers while the thread is open. */
export function useThreadAnnouncer(
  isReady: boolean,
  replies: readonly ThreadMessage[],
  userId: string | number | null,
): Announcement {
  const known = useRef<Set<string> | null>(null);
  const [announcement, setAnnouncement] = useState(nothingSaid);

  useEffect(() => {
    if (!isReady) return;
    const isKnown = (reply: ThreadMessage) => messageIdentities(reply).some((id) => known.current?.has(id));
    if (known.current) {
      const isNew = (reply: ThreadMessage) =>
        !reply.pending && !reply.isSystemMsg && !isKnown(reply) && String(reply.userId) !== String(userId);
      // Older replies are added at the start of the list when they are loaded. So a reply is new only if it comes after
      // a known reply.
      const arrived = replies.slice(Math.max(replies.findIndex(isKnown), 0)).filter(isNew);
      const text = newReplyFromLabel(arrived);
      if (arrived.length > 0) setAnnouncement(({ count }) => ({ text, count: count + 1 }));
    }
    known.current = new Set([...(known.current ?? []), ...replies.flatMap(messageIdentities)]);
  }, [isReady, replies, userId]);
  return announcement;
}
