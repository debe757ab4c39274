import { useMemo } from 'react';
import { useSelector } from 'react-redux';
import type { PendingSend } from '../composer/send/sendBarSlice';
import type { RootState } from '../foundation/store/store';
import type { Person, ThreadMessage } from '../server/chatAdapters/records';
import { toThreadRecord } from './threadMessages';
import { selectThreadPanel } from './threadsSelectors';
import type { ThreadPanel } from './threadsSlice';

type Sends = Readonly<Record<string, PendingSend>>;

/** Returns the replies that the user is sending to a thread, even if it is closed. */
export const pendingReplies = (
  sends: Sends,
  { roomId, rootServerId }: Pick<ThreadPanel, 'roomId' | 'rootServerId'>,
  author: Person | undefined,
): ThreadMessage[] =>
  Object.values(sends).flatMap(({ copy, status, args }) => {
    const isHere = args.threadRootId === rootServerId && args.teamId === roomId;
    if (!isHere || status !== 'sending') return [];
    const from = { userName: author?.name ?? null, userImage: author?.photo ?? null };
    return { ...toThreadRecord(copy, true), ...from, threadOnly: args.alsoSendToChannel !== true, pending: true };
  });

/** Returns the open thread with the replies that the user is sending. Null when no thread is open. */
export function useShownThread(): ThreadPanel | null {
  const panel = useSelector(selectThreadPanel);
  const sends = useSelector(({ sendBar }: RootState) => sendBar.pendingSends);
  const author = useSelector(({ auth, peopleData }: RootState) =>
    peopleData.peopleById.get(Number(auth.currentUserId)),
  );
  return useMemo(() => {
    const pending = panel ? pendingReplies(sends, panel, author) : [];
    return panel && pending.length > 0 ? { ...panel, replies: [...panel.replies, ...pending] } : panel;
  }, [panel, sends, author]);
}
