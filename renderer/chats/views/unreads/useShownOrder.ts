import { useMemo, useRef } from 'react';
import type { UnreadConversation } from './unreadsViewSlice';

/**
 * Sorts the conversations by the time of the message that was their latest when they appeared. Otherwise, a conversation
 * would move to the top when it gets a message while the user is reading it, and the list would scroll with it.
 */
export function useShownOrder(latest: readonly UnreadConversation[]): readonly UnreadConversation[] {
  const shown = useRef(new Map<string, number>());
  return useMemo(() => {
    const times = new Map(latest.map(({ chatId, lastAt }) => [chatId, shown.current.get(chatId) ?? lastAt]));
    shown.current = times;
    const timeOf = ({ chatId }: UnreadConversation) => times.get(chatId) ?? 0;
    return latest.toSorted((one, other) => timeOf(other) - timeOf(one));
  }, [latest]);
}
