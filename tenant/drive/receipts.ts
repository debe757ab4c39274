import { setTimeout as wait } from 'node:timers/promises';
import type { Company } from '../company/Company';
import { isoTime } from '../company/personPayload';
import type { Person } from '../company/records';
import { refuse } from '../http/refuse';
import { nextDriveId } from './driveOf';
import type { Drive } from './driveRecords';

const UNDO_WINDOW = 86_400_000;
/** Changing many files takes the server a while; a client has to be able to follow it. */
const PACE_MS = 15;

interface Skipped {
  id: number;
  reason: string;
  message?: string;
}

/** What became of a job that changed many files at once, and the way back. */
export interface Receipt<Changed> {
  id: number;
  owner: Person;
  drive: Drive;
  /** The proposal or scan that it came from. */
  source: number;
  requestId: string;
  status: 'applying' | 'done' | 'undoing' | 'undone';
  createdAt: number;
  done: number;
  total: number;
  changed: Changed[];
  skipped: Skipped[];
  undo: { restored: number; left: Skipped[]; [more: string]: unknown } | null;
}

export type Receipts<Changed> = Map<number, Receipt<Changed>>;

/** The receipt of the request, which is new unless the request has come before. */
export function openReceipt<Changed>(
  company: Company,
  receipts: Receipts<Changed>,
  given: Pick<Receipt<Changed>, 'owner' | 'drive' | 'source' | 'requestId' | 'total'>,
): { receipt: Receipt<Changed>; isNew: boolean } {
  const known = [...receipts.values()].find(
    ({ owner, requestId }) => owner === given.owner && requestId === given.requestId,
  );
  if (known) return { receipt: known, isNew: false };
  const receipt: Receipt<Changed> = {
    ...given,
    id: nextDriveId(company),
    status: 'applying',
    createdAt: company.now(),
    done: 0,
    changed: [],
    skipped: [],
    undo: null,
  };
  receipts.set(receipt.id, receipt);
  return { receipt, isNew: true };
}

/** Does one step after the other, while the receipt tells how far it is. */
export async function work<Step>(
  receipt: Receipt<never> | Receipt<unknown>,
  steps: readonly Step[],
  perform: (step: Step) => void,
  end: 'done' | 'undone',
): Promise<void> {
  receipt.done = 0;
  receipt.total = steps.length;
  for (const step of steps) {
    await wait(PACE_MS);
    perform(step);
    receipt.done += 1;
  }
  receipt.status = end;
}

export function findReceipt<Changed>(receipts: Receipts<Changed>, id: unknown, me: Person): Receipt<Changed> {
  const receipt = receipts.get(Number(id));
  return receipt?.owner === me ? receipt : refuse(404, 'not_found', 'This is no longer kept.');
}

/** The newest one that the person can still undo. */
export function latestReceipt<Changed>(company: Company, receipts: Receipts<Changed>, driveId: number, me: Person) {
  const isOpen = ({ owner, drive, createdAt, status }: Receipt<Changed>) =>
    owner === me && drive.id === driveId && status !== 'undone' && createdAt + UNDO_WINDOW > company.now();
  return [...receipts.values()].findLast(isOpen) ?? null;
}

/** Whether the way back has to be gone now; a request that comes twice goes it once. */
export function beginUndo(company: Company, receipt: Receipt<unknown>): boolean {
  if (receipt.createdAt + UNDO_WINDOW <= company.now()) refuse(410, 'undo_expired', 'This can no longer be undone.');
  if (receipt.status === 'applying') refuse(409, 'still_applying', 'Wait until this is done.');
  if (receipt.status !== 'done') return false;
  receipt.status = 'undoing';
  return true;
}

export const receiptPayload = ({ id, status, createdAt, done, total, skipped, undo }: Receipt<unknown>) => ({
  id,
  status,
  created_at: isoTime(createdAt),
  undo_until: isoTime(createdAt + UNDO_WINDOW),
  progress: { done, total },
  skipped,
  undo,
});
