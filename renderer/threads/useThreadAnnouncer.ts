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
      // Older replies that were just loaded are at the start of the list, so only replies after the first known one can
      // be new. The user's own reply that is being sent is at the end and doesn't count.
      const arrived = replies.slice(Math.max(replies.findIndex(isKnown), 0)).filter(isNew);
      const text = newReplyFromLabel(arrived);
      if (arrived.length > 0) setAnnouncement(({ count }) => ({ text, count: count + 1 }));
    }
    known.current = new Set([...(known.current ?? []), ...replies.flatMap(messageIdentities)]);
  }, [isReady, replies, userId]);
  return announcement;
}
