import { z } from 'zod';
import { lastingStorage } from '../../foundation/session/lastingStorage';
import { text } from '../../server/apiSchemas/schemaParts';

/** A reason that was begun, and for which step of the row's drawer. */
const KeptReason = z.object({ step: z.enum(['approve', 'reject', 'dismiss']), reason: text });
type KeptReason = z.infer<typeof KeptReason>;

/** By row. */
const KeptReasons = z.record(text, KeptReason);

const MOST_REASONS = 20;

const keyOf = (account: string) => `today.reasons:${account}`;

function readReasons(account: string): Record<string, KeptReason> {
  try {
    return KeptReasons.safeParse(JSON.parse(lastingStorage.getItem(keyOf(account)) ?? '{}')).data ?? {};
  } catch {
    return {};
  }
}

/** What this person had begun to write about a row when the drawer or the page ended. */
export const readKeptReason = (account: string, rowKey: string): KeptReason | null =>
  readReasons(account)[rowKey] ?? null;

/** Nothing forgets it: it was sent, or thrown away. */
export function keepReason(account: string, rowKey: string, kept: KeptReason | null): void {
  const { [rowKey]: known, ...others } = readReasons(account);
  if (!kept && !known) return;
  const latest = Object.entries(kept ? { ...others, [rowKey]: kept } : others).slice(-MOST_REASONS);
  try {
    if (latest.length === 0) lastingStorage.removeItem(keyOf(account));
    else lastingStorage.setItem(keyOf(account), JSON.stringify(Object.fromEntries(latest)));
  } catch {
    // The reason stays in its drawer, which is all there is then.
  }
}
