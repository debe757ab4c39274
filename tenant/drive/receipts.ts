import { setTimeout as wait } from 'node:timers/promises';
import type { Company } from '../company/Company';
import { isoTime } from '../company/personPayload';
import type { Person } from '../company/records';
import { refuse } from '../http/refuse';
import { nextDriveId } from './driveOf';
import type { Drive } from './driveRecords';

const UNDO_WINDOW = 86_400_000;
/** Milliseconds to wait for each file. Without this delay, a job would end before clients can show its progress. */
const PACE_MS = 15;

interface Skipped {
  id: number;
  reason: string;
  message?: string;
}

/** The progress and result of a job that changes many files, such as sorting a folder. The user can undo the job. */
export interface Receipt<Changed> {
  id: number;
  owner: Person;
  drive: Drive;
  /** Id of the sorting suggestion or duplicate search that led to this job. */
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

/**
 * Creates a receipt for a new job. When the client repeats its request, returns the existing receipt with `isNew`
 * false, so that the job doesn't run twice.
 */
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

/** Runs the steps of a job one by one, and updates the job's progress. */
export async function runSteps<Step>(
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

/**
 * Returns the user's newest receipt in this drive that is less than a day old and not completely undone. Null when
 * there is none.
 */
export function latestReceipt<Changed>(company: Company, receipts: Receipts<Changed>, driveId: number, me: Person) {
  const isOpen = ({ owner, drive, createdAt, status }: Receipt<Changed>) =>
    owner === me && drive.id === driveId && status !== 'undone' && createdAt + UNDO_WINDOW > company.now();
  return [...receipts.values()].findLast(isOpen) ?? null;
}

/** Marks a finished job as being undone. Returns false when an earlier request has already started to undo it. */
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
