import { useEffect, useRef, useState } from 'react';
import { type Announcement, nothingSaid } from '../foundation/controls/Announcer';
import { newReplyFromLabel } from '../foundation/labels/threadLabels';
import type { ThreadMessage } from '../server/chatAdapters/records';
import { messageIdentities } from './threadMessages';

/** Tells screen readers of replies by others that come while the thread is open. */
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
      // Older replies that are read later stand before the known ones.
      const arrived = replies.slice(replies.findLastIndex(isKnown) + 1).filter(isNew);
      const text = newReplyFromLabel(arrived);
      if (arrived.length > 0) setAnnouncement(({ count }) => ({ text, count: count + 1 }));
    }
    known.current = new Set([...(known.current ?? []), ...replies.flatMap(messageIdentities)]);
  }, [isReady, replies, userId]);
  return announcement;
}
