import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { Id } from '../../server/endpoints/pathParts';
import type { SectionRevisedEvent } from '../records/channelEvents';
import type { RevisionAction, SectionName } from '../records/sectionRecords';
import { sectionRevisionKey } from '../state/sectionKeys';

const MOST_PARKED = 20;

/**
 * Part of a note that the AI can rewrite: a section. In the outline, also the summary, or a heading with all blocks
 * below it.
 */
export interface RevisionSlot {
  meetingId: Id;
  section: SectionName;
  blockId: string | null;
}

interface Parked extends RevisionSlot {
  event: SectionRevisedEvent;
}

/**
 * A rewrite by the AI whose status an older server can't return. The app treats it as finished, unless a push event
 * later reports a failure.
 */
interface AssumedRevision {
  revisionId: string;
  action: RevisionAction;
  instructions: string | null;
  startedAt: number;
}

const keyOf = ({ meetingId, section, blockId }: RevisionSlot) => `${meetingId}|${sectionRevisionKey(section, blockId)}`;

const checks = new Map<string, ReturnType<typeof setTimeout>>();
const parked = new Map<string, Parked>();
const assumed = new Map<string, AssumedRevision>();

/** Checks later whether the AI has finished a rewrite. Cancels an earlier check of the same section or block. */
export function scheduleCheck(slot: RevisionSlot, delayMs: number, check: () => void): void {
  stopCheck(slot);
  checks.set(keyOf(slot), setTimeout(check, delayMs));
}

export function stopCheck(slot: RevisionSlot): void {
  clearTimeout(checks.get(keyOf(slot)));
  checks.delete(keyOf(slot));
}

/** Keeps a push event with the result of a rewrite until the response to the request has arrived. */
export function parkEvent(slot: RevisionSlot, event: SectionRevisedEvent): void {
  const [oldest] = parked.keys();
  if (parked.size >= MOST_PARKED && oldest !== undefined) parked.delete(oldest);
  parked.set(String(event.revision_id), { ...slot, event });
}

export function takeParked(slot: RevisionSlot): SectionRevisedEvent[] {
  const own = [...parked].filter(([, each]) => keyOf(each) === keyOf(slot));
  for (const [id] of own) parked.delete(id);
  return own.map(([, { event }]) => event);
}

export const assumedRevision = (slot: RevisionSlot): AssumedRevision | undefined => assumed.get(keyOf(slot));
export const forgetAssumed = (slot: RevisionSlot): boolean => assumed.delete(keyOf(slot));
export function rememberAssumed(slot: RevisionSlot, revision: AssumedRevision): void {
  assumed.set(keyOf(slot), revision);
}

atSessionEnd(() => {
  for (const timer of checks.values()) clearTimeout(timer);
  for (const memory of [checks, parked, assumed]) memory.clear();
});
