/*
 * Counts the dominant script of each recent message from other people, and compares the counts
 * with a minimum.
 */
import type { Message } from '../../../server/chatAdapters/records';
import { dominantScript } from '../../translation/dominantScript';

const RECENT = 25;
/**
 * Used twice: for the messages that a script needs, and for the scripts that must reach this.
 */
const LEAST = 2;

interface Conversation {
  messageIds: readonly string[];
  messageOf: (key: string) => Message | undefined;
  currentUserId: number | string | null;
}

/** True when other people have recently written in more than one script, for example Latin and Cyrillic. */
export function hasMixedScripts({ messageIds, messageOf, currentUserId }: Conversation): boolean {
  const counts = new Map<string, number>();
  for (const key of messageIds.slice(-RECENT)) {
    const message = messageOf(key);
    if (!message || message.isSystemMsg || String(message.userId) === String(currentUserId)) continue;
    const script = dominantScript(message.message);
    if (script) counts.set(script, (counts.get(script) ?? 0) + 1);
  }
  // Latin 3 and Cyrillic 2 give true. Latin 20 and Cyrillic 1 give false, so a single foreign
  // message isn't enough.
  return [...counts.values()].filter((count) => count >= LEAST).length >= LEAST;
}
