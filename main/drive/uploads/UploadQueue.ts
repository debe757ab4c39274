import { randomUUID } from 'node:crypto';
import { rm } from 'node:fs/promises';
import type { TransferRow, UploadTarget } from '../../../common/driveHostRecords';
import { hostLog } from '../../hostLog';
import { hostTranslator } from '../../hostTranslator';
import { redactForLog } from '../../redactForLog';
import { uploadSessionPath } from '../client/drivePaths';
import { NativeDriveError } from '../client/NativeDriveError';
import { nativeDriveRequest } from '../client/nativeDriveClient';
import type { UploadFile } from './collectUploadFiles';
import { isTemporaryError, runUploadJob } from './runUploadJob';
import { sizeProblem, type UploadJob, type UploadServices } from './UploadJob';
import { waitOrCancel } from './waitOrCancel';

/**
 * `MOST_SENDING` limits the uploads that are sending data. `MOST_RUNNING` also counts those whose file the server is
 * still assembling.
 */
const MOST_SENDING = 3;
const MOST_RUNNING = 10;
const DISPOSE_MS = 5000;

type Needed = 'session' | 'changed' | 'authNeeded';

type UploadHooks = Pick<UploadServices, Needed> &
  Partial<Omit<UploadServices, Needed>> & {
    completed: (job: UploadJob) => Promise<void>;
    failed: (job: UploadJob, error: unknown) => Promise<void>;
  };

/** Additional fields for the upload of a working copy. */
type CopyUpload = Required<Pick<UploadJob, 'copyId' | 'uploadedHash' | 'purpose' | 'context'>>;

interface RunningJob {
  job: UploadJob;
  controller: AbortController;
  ended: Promise<void>;
}

const hasArrived = ({ row }: UploadJob) => row.status === 'complete';

export const isUnfinishedUpload = ({ status }: TransferRow): boolean =>
  status === 'queued' || status === 'uploading' || status === 'finishing';

/** The uploads of the signed-in account, in the order in which they were added. */
export class UploadQueue {
  private readonly jobs: UploadJob[] = [];
  private readonly running = new Map<string, RunningJob>();
  private readonly cancels = new Map<string, Promise<boolean>>();
  private readonly services: UploadServices;
  private isDisposed = false;

  constructor(private readonly hooks: UploadHooks) {
    this.services = {
      request: nativeDriveRequest,
      wait: waitOrCancel,
      log: (line) => hostLog.info(line),
      now: Date.now,
      ...hooks,
    };
  }

  get size(): number {
    return this.jobs.length;
  }
  snapshot = (): TransferRow[] => this.jobs.map(({ row }) => ({ ...row }));
  hasWork = (): boolean => this.jobs.some(({ row }) => isUnfinishedUpload(row));
  find = (id: string): UploadJob | undefined => this.jobs.find(({ row }) => row.id === id);
  ofCopy = (copyId: string): UploadJob[] => this.jobs.filter((job) => job.copyId === copyId);

  add(files: readonly UploadFile[], { driveId, parentId }: UploadTarget, copy?: CopyUpload): void {
    const { maxBytes } = this.services.session();
    for (const file of files) {
      const { name, relativePath, size } = file;
      const error = sizeProblem(size, maxBytes);
      const status = error ? 'failed' : 'queued';
      const place = { drive_id: driveId, via: 'desktop', ...(parentId === null ? {} : { parent_id: parentId }) };
      this.jobs.push({
        file,
        session: null,
        purpose: 'drive',
        ...(copy && { ...copy, staged: true }),
        context: { ...place, rel_path: relativePath, ...copy?.context },
        row: { id: randomUUID(), name, relativePath, size, loaded: 0, status, error, driveId, parentId },
      });
    }
    this.services.changed();
    this.pump();
  }

  retry(id: string): void {
    const job = this.find(id);
    if (job?.row.status !== 'failed') return;
    if (job.session?.status === 'failed' || job.session?.status === 'expired') job.session = null;
    job.takesFileAnew = !job.session && !job.staged;
    Object.assign(job.row, { status: 'queued', error: null });
    this.services.changed();
    this.pump();
  }

  /**
   * Cancels an upload. Returns false when it is complete or almost complete, or when the server could not cancel it.
   */
  cancel(id: string): Promise<boolean> {
    const earlier = this.cancels.get(id);
    if (earlier) return earlier;
    const cancel = this.cancelNow(id).finally(() => this.cancels.delete(id));
    this.cancels.set(id, cancel);
    return cancel;
  }

  private async cancelNow(id: string): Promise<boolean> {
    const job = this.find(id);
    if (!job) return true;
    const { row } = job;
    if (row.status === 'complete' || row.status === 'finishing') return false;
    const running = this.running.get(id);
    const mark = () => Object.assign(row, { status: 'cancelled', error: null });
    mark();
    this.services.changed();
    running?.controller.abort();
    // Waits for the running request, because it may still open an upload session or complete the upload.
    await running?.ended;
    if (hasArrived(job)) return false;
    mark();
    try {
      await this.deleteSession(job);
      job.session = null;
    } catch {
      const error = new NativeDriveError(hostTranslator.__('drive_host_cancel_failed'));
      Object.assign(row, { status: 'failed', error: error.message });
      await this.tellFailed(job, error);
    }
    this.services.changed();
    this.pump();
    return row.status === 'cancelled';
  }

  /**
   * Deletes the upload session with its data on the server. If the server has already forgotten it, this is no error.
   */
  private async deleteSession({ session }: UploadJob, signal?: AbortSignal): Promise<void> {
    if (!session) return;
    try {
      await this.services.request(
        this.services.session(),
        uploadSessionPath(session.token),
        'DELETE',
        undefined,
        signal,
      );
    } catch (error) {
      if (!(error instanceof NativeDriveError) || (error.status !== 404 && error.status !== 410)) throw error;
    }
  }

  /** Deletes the upload session on the server, so that a retry starts from the beginning. */
  private giveBack(job: UploadJob): void {
    this.deleteSession(job, AbortSignal.timeout(DISPOSE_MS)).catch(() => {});
    job.session = null;
  }

  /** Called when the user signs out or changes the account. Stops all uploads without waiting for the server. */
  dispose(): void {
    this.isDisposed = true;
    for (const { controller } of this.running.values()) controller.abort();
    for (const job of this.jobs) {
      if (job.row.status !== 'complete' && job.row.status !== 'finishing')
        this.deleteSession(job, AbortSignal.timeout(DISPOSE_MS)).catch(() => {});
      if (job.staged) rm(job.file.path, { force: true }).catch(() => {});
    }
  }

  /**
   * Starts the next uploads until the limits are reached. Failed and cancelled uploads count too, as long as the server
   * keeps their session open.
   */
  pump(): void {
    if (this.isDisposed) return;
    const isHeld = ({ row, session }: UploadJob) =>
      (row.status === 'failed' || row.status === 'cancelled') &&
      !this.running.has(row.id) &&
      (session?.status === 'open' || session?.status === 'composing');
    const isWaiting = ({ row }: UploadJob) => row.status === 'queued' && !this.running.has(row.id);
    const held = this.jobs.filter(isHeld);
    // Failed uploads keep their session on the server for a retry. These sessions count towards the limit, so some are
    // deleted when other uploads are waiting.
    if (this.jobs.some(isWaiting)) held.splice(MOST_SENDING - 1).forEach(this.giveBack, this);
    for (const job of this.jobs) {
      const sending = [...this.running.values()].filter(({ job: { row } }) => row.status !== 'finishing').length;
      if (sending + held.length >= MOST_SENDING || this.running.size + held.length >= MOST_RUNNING) return;
      if (isWaiting(job) && !this.isSameFileRunning(job)) this.start(job);
    }
  }

  /** The user may upload a corrected file while its first version is still uploading. The correction must arrive last. */
  private isSameFileRunning({ row }: UploadJob): boolean {
    const keyOf = ({ driveId, parentId, relativePath }: TransferRow) => [driveId, parentId, relativePath].join();
    return [...this.running.values()].some(({ job }) => keyOf(job.row) === keyOf(row));
  }

  private start(job: UploadJob): void {
    const running = { job, controller: new AbortController(), ended: Promise.resolve() };
    this.running.set(job.row.id, running);
    running.ended = this.run(job, running.controller.signal).finally(() => {
      this.running.delete(job.row.id);
      this.services.changed();
      this.pump();
    });
  }

  private async run(job: UploadJob, signal: AbortSignal): Promise<void> {
    const changed = () => {
      this.services.changed();
      // While the server assembles this file, the next upload may already send its data.
      if (job.row.status === 'finishing') this.pump();
    };
    try {
      await runUploadJob(job, { ...this.services, changed }, signal);
    } catch (error) {
      if (!signal.aborted) await this.fail(job, error);
      return;
    }
    try {
      await this.hooks.completed(job);
    } catch (error) {
      logFailure(error);
      job.row.error = hostTranslator.__('drive_host_copy_attention');
    }
  }

  private async fail(job: UploadJob, error: unknown): Promise<void> {
    const failure = error instanceof NativeDriveError ? error : null;
    job.row.status = 'failed';
    job.row.error = failure?.message ?? hostTranslator.__('drive_host_upload_failed');
    // A retry would fail again in the same upload session, so it must begin with a new one.
    if (!failure || !isTemporaryError(failure)) this.giveBack(job);
    await this.tellFailed(job, error);
  }

  private async tellFailed(job: UploadJob, error: unknown): Promise<void> {
    await this.hooks.failed(job, error).catch(logFailure);
  }
}

const logFailure = (error: unknown) =>
  hostLog.error(`[Drive/upload] ${redactForLog((error as Error | null)?.message ?? error)}`);
