import { DAY_MS } from '../../../common/durations';
import { isPayload } from '../../server/chatAdapters/valueRules';

type PersonId = string | number | null | undefined;

interface Usage {
  /** Number of uses. */
  n: number;
  /** Time of the last use. */
  at: number;
}

const MOST_ENTRIES = 40;
const HALF_LIFE_MS = 14 * DAY_MS;

const known = new Map<string, Map<string, Usage>>();

const storageKey = (userId: PersonId) => `reactionUsage:${userId}`;
const isNobody = (userId: PersonId) => userId === null || userId === undefined || userId === '';

function readStored(key: string): Map<string, Usage> {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(key) ?? '{}');
    const isUsage = (usage: unknown): usage is Usage =>
      isPayload(usage) && Number.isFinite(usage.n) && Number(usage.n) > 0 && Number.isFinite(usage.at);
    return new Map(Object.entries(stored ?? {}).filter((entry): entry is [string, Usage] => isUsage(entry[1])));
  } catch {
    return new Map();
  }
}

function usageOf(userId: PersonId): Map<string, Usage> {
  const key = storageKey(userId);
  const usage = known.get(key) ?? readStored(key);
  known.set(key, usage);
  return usage;
}

/** Remembers that the user has chosen a reaction, so that their favourites are offered first. */
export function recordReactionUsage(userId: PersonId, reaction: string, now = Date.now()): void {
  if (isNobody(userId) || !reaction) return;
  const usage = usageOf(userId);
  usage.set(reaction, { n: (usage.get(reaction)?.n ?? 0) + 1, at: now });
  const newest = [...usage].toSorted(([, a], [, b]) => b.at - a.at).slice(0, MOST_ENTRIES);
  const key = storageKey(userId);
  known.set(key, new Map(newest));
  try {
    localStorage.setItem(key, JSON.stringify(Object.fromEntries(newest)));
  } catch {
    // Local storage is full, so this use is forgotten when the page closes.
  }
}

/**
 * Returns up to `limit` reactions: first those that the user has used most, with more weight on recent uses, then the
 * others in their original order.
 */
export function rankReactions(
  userId: PersonId,
  candidates: readonly string[],
  limit: number,
  now = Date.now(),
): string[] {
  if (isNobody(userId)) return candidates.slice(0, limit);
  const usage = usageOf(userId);
  const scoreOf = (reaction: string) => {
    const used = usage.get(reaction);
    return used ? used.n * 0.5 ** (Math.max(0, now - used.at) / HALF_LIFE_MS) : 0;
  };
  const scores = new Map(candidates.map((reaction) => [reaction, scoreOf(reaction)]));
  return candidates.toSorted((a, b) => (scores.get(b) ?? 0) - (scores.get(a) ?? 0)).slice(0, limit);
}
