import { lstat } from 'node:fs/promises';
import { hostTranslator } from '../../hostTranslator';
import { uploadSessionPath, uploadSessionsPath } from '../client/drivePaths';
import { type UploadSession, uploadSessionSchema } from '../client/driveResponses';
import { cancelled, NativeDriveError } from '../client/NativeDriveError';
import type { DriveMethod } from '../client/nativeDriveClient';
import { type FileRange, openForSending, ReadAhead } from './ReadAhead';
import { sizeProblem, type UploadJob, type UploadServices } from './UploadJob';

const MOST_ATTEMPTS = 6;
/**
 * Number of times that the server may forget the upload session. After that the upload fails, because the same data
 * could otherwise be sent forever.
 */
const MOST_FRESH_SESSIONS = 3;
const LONGEST_WAIT_MS = 30_000;
/** Each part needs its own request and some memory, so an upload with more parts would hardly ever finish. */
const MOST_PARTS = 100_000;
/**
 * Milliseconds until the first check whether the server has assembled the file. Small files are ready at once, and a
 * longer wait would add up in a folder with thousands of them.
 */
const FIRST_LOOK_MS = 250;
const LOOK_MS = 2000;
const SLOW_LOOK_MS = 5000;
const SLOW_FINISH_MS = 20_000;
const ASSEMBLING_LOG_MS = 30_000;

interface Run {
  job: UploadJob;
  services: UploadServices;
  signal: AbortSignal;
  /** Consecutive failed attempts in which the server could be reached. */
  attempts: number;
  /** Consecutive attempts in which the server could not be reached. */
  unreached: number;
  /** True when a request has succeeded during the current attempt. An error response doesn't count. */
  isReached: boolean;
  freshSessions: number;
  assemblingMs: number;
}

const isForgotten = ({ status }: NativeDriveError) => status === 404 || status === 410;

/**
 * Uploads one file, and continues after interruptions. Rejects with a `NativeDriveError` when no more retries are
 * possible.
 */
export async function runUploadJob(job: UploadJob, services: UploadServices, signal: AbortSignal): Promise<void> {
  const run: Run = {
    job,
    services,
    signal,
    attempts: 0,
    unreached: 0,
    isReached: false,
    freshSessions: 0,
    assemblingMs: 0,
  };
  const began = services.now();
  for (;;) {
    if (signal.aborted) throw cancelled();
    try {
      run.isReached = false;
      await upload(run);
      const seconds = (ms: number) => Math.round(ms / 1000);
      const total = seconds(services.now() - began);
      log(run, `complete in ${total} s, ${seconds(run.assemblingMs)} s of it on the server`);
      return;
    } catch (error) {
      await waitToRetry(run, toDriveError(error));
    }
  }
}

const log = ({ job, services }: Run, text: string) => services.log(`[Drive/upload] ${job.row.id.slice(0, 8)} ${text}`);

function toDriveError(error: unknown): NativeDriveError {
  if (error instanceof NativeDriveError) return error;
  return new NativeDriveError(hostTranslator.__('drive_host_read_failed'), { code: 'invalid_file' });
}

/** Waits before the next attempt. If no further attempt is allowed, throws `failure` instead. */
async function waitToRetry(run: Run, failure: NativeDriveError): Promise<void> {
  const { job, services, signal } = run;
  const { status, code, retryAfterMs } = failure;
  if (signal.aborted) throw cancelled();
  if (status === 401) services.authNeeded();
  const mayPass = job.session && isForgotten(failure) ? resetUploadSession(run) : isTemporaryError(failure);
  // While the server can't be reached, the upload is retried without a limit. Otherwise, an outage would make all
  // uploads fail, and the user would have to retry each of them.
  const isOutage = !run.isReached && isServerAway(failure);
  if (!mayPass || (run.attempts >= MOST_ATTEMPTS && !isOutage)) {
    log(run, `stopped: HTTP ${status}, ${code}`);
    throw failure;
  }
  if (isOutage) run.unreached += 1;
  else run.attempts += 1;
  const tries = run.attempts + run.unreached;
  log(run, `HTTP ${status}, ${code}; ${isOutage ? 'the server is away' : `retry ${run.attempts} of ${MOST_ATTEMPTS}`}`);
  job.row.error = hostTranslator.__(status === 429 ? 'drive_host_busy' : 'drive_host_resuming');
  services.changed();
  await services.wait(Math.max(retryAfterMs, Math.min(LONGEST_WAIT_MS, 1000 * 2 ** tries)), signal);
}

/** True when the error may be temporary, so that a retry of the same request can succeed. */
export const isTemporaryError = ({ status, code }: NativeDriveError) =>
  code === 'network' || status === 429 || status === 401 || status >= 500;

const isServerAway = ({ status, code }: NativeDriveError) => code === 'network' || [502, 503, 504].includes(status);

/**
 * Called when the server has forgotten the upload session, for example because the computer was asleep for long.
 * Returns false when this has happened too often.
 */
function resetUploadSession(run: Run): boolean {
  const { job } = run;
  const { isCompleting } = job;
  job.session = null;
  job.isCompleting = false;
  // The server was already asked to assemble the file, and may have done so. So the user must decide whether to upload
  // it again.
  if (isCompleting) throw lostWhileFinishing();
  run.freshSessions += 1;
  return run.freshSessions <= MOST_FRESH_SESSIONS;
}

function lostWhileFinishing(): NativeDriveError {
  const message = hostTranslator.__('drive_host_upload_forgotten');
  return new NativeDriveError(message, { status: 410, code: 'expired' });
}

async function upload(run: Run): Promise<void> {
  const { job } = run;
  const { maxBytes } = permittedSession(run);
  if (job.takesFileAnew) await refreshFileInfo(job, maxBytes);
  await checkFile(job);
  if (!job.session) await openSession(run);
  let session = await readSession(run);
  checkParts(job, session);
  if (session.status === 'open') {
    await sendParts(run, session);
    session = await askToFinish(run);
  }
  if (session.status === 'composing') session = await waitForServer(run);
  // An expired session counts as status 410, so that the upload starts again in a new session. A session may expire
  // while the computer is asleep.
  if (session.status === 'expired' && !job.isCompleting) throw refusalOf(session, 410);
  if (session.status !== 'completed') {
    log(run, `the server ended the upload as ${session.error_code ?? session.status}`);
    throw refusalOf(session, 409);
  }
  finish(run, session);
}

const refusalOf = ({ error, error_code, status: code }: UploadSession, status: number) =>
  new NativeDriveError(error ?? hostTranslator.__('drive_host_upload_unfinished'), {
    status,
    code: error_code ?? code,
  });

function permittedSession({ job, services }: Run) {
  const session = services.session();
  if (session.canWrite && (job.purpose === 'drive' || session.canEdit)) return session;
  const message = hostTranslator.__('drive_host_no_edit');
  throw new NativeDriveError(message, { status: 403, code: 'forbidden' });
}

async function refreshFileInfo(job: UploadJob, maxBytes: number): Promise<void> {
  const { size, mtimeMs } = await lstat(job.file.path);
  const problem = sizeProblem(size, maxBytes);
  if (problem) throw new NativeDriveError(problem, { code: 'invalid_size' });
  job.file = { ...job.file, size, mtimeMs };
  job.row.size = size;
  job.takesFileAnew = false;
}

async function checkFile({ file, isCompleting }: UploadJob): Promise<void> {
  if (isCompleting) return;
  const facts = await lstat(file.path);
  if (facts.isFile() && facts.size === file.size && facts.mtimeMs === file.mtimeMs) return;
  const message = hostTranslator.__('drive_host_file_changed');
  throw new NativeDriveError(message, { code: 'file_changed' });
}

async function ask(run: Run, path: string, method: DriveMethod, body?: Record<string, unknown>) {
  const { services, signal } = run;
  const response = await services.request(services.session(), path, method, body, signal);
  run.isReached = true;
  run.unreached = 0;
  return uploadSessionSchema.parse(response).upload_session;
}

async function openSession(run: Run): Promise<void> {
  const { job, services } = run;
  const { purpose, file, context } = job;
  const session = await ask(run, uploadSessionsPath, 'POST', {
    purpose,
    filename: file.name,
    byte_size: file.size,
    content_type: 'application/octet-stream',
    context,
  });
  job.session = session;
  job.isCompleting = false;
  log(run, `session opened, ${file.size} bytes in ${session.parts_count} part(s)`);
  services.changed();
}

function pathOf({ session }: UploadJob): string {
  if (session) return uploadSessionPath(session.token);
  throw new NativeDriveError('No upload session.', { code: 'invalid_session' });
}

async function readSession(run: Run): Promise<UploadSession> {
  const session = await ask(run, pathOf(run.job), 'GET');
  run.job.session = session;
  return session;
}

/**
 * Throws when the number of parts doesn't match the size of the file. Otherwise, the server would assemble a damaged
 * file.
 */
function checkParts({ file }: UploadJob, { part_size, parts_count, uploaded_parts = [] }: UploadSession): void {
  const isCutRight = parts_count === Math.ceil(file.size / part_size) && parts_count <= MOST_PARTS;
  if (isCutRight && uploaded_parts.every((number) => number <= parts_count)) return;
  throw new NativeDriveError('Invalid upload session.', { code: 'invalid_session' });
}

async function sendParts(run: Run, { part_size, parts_count, uploaded_parts }: UploadSession): Promise<void> {
  const { job, services } = run;
  const { size, path } = job.file;
  const there = new Set(uploaded_parts);
  const missing: Part[] = [];
  for (let number = 1; number <= parts_count; number++) {
    const start = (number - 1) * part_size;
    if (!there.has(number)) missing.push({ number, start, end: Math.min(start + part_size, size) - 1 });
  }
  if (missing.length > 0) job.isCompleting = false;
  job.row.status = 'uploading';
  job.row.loaded = missing.reduce((left, part) => left - sizeOf(part), size);
  services.changed();
  const file = await openForSending(path);
  try {
    const { next } = new ReadAhead(file, missing);
    for (const part of missing) {
      // While a part is being sent, checks whether the file has changed, so that the next part needn't wait for the
      // check.
      const check = checkFile(job);
      check.catch(() => {});
      await sendPart(run, part, next);
      await check;
      const { number } = part;
      if (number === 1 || number === parts_count || number % 10 === 0)
        log(run, `part ${number} of ${parts_count} sent`);
    }
  } finally {
    await file.close();
  }
  await checkFile(job);
}

interface Part extends FileRange {
  number: number;
}

const sizeOf = ({ start, end }: FileRange) => end + 1 - start;

async function sendPart(run: Run, part: Part, next: ReadAhead['next']): Promise<void> {
  const { job, services, signal } = run;
  const before = job.row.loaded;
  const progress = (sent: number) => {
    job.row.loaded = before + sent;
    services.changed();
  };
  const body = { size: sizeOf(part), next, progress };
  await services.request(services.session(), `${pathOf(job)}/parts/${part.number}`, 'PUT', body, signal);
  // The connection works again, so the page must not show the error any longer.
  Object.assign(job.row, { loaded: before + body.size, error: null });
  run.attempts = 0;
}

async function askToFinish(run: Run): Promise<UploadSession> {
  const { job, services } = run;
  job.isCompleting = true;
  job.row.status = 'finishing';
  services.changed();
  log(run, 'all bytes sent, asking the server to finish');
  const session = await ask(run, `${pathOf(job)}/complete`, 'POST', {});
  job.session = session;
  return session;
}

async function waitForServer(run: Run): Promise<UploadSession> {
  const { job, services, signal } = run;
  const { row } = job;
  const began = services.now();
  let logged = began;
  log(run, 'the server is assembling the file');
  try {
    for (let pause = FIRST_LOOK_MS; ; pause = Math.min(2 * pause, LOOK_MS)) {
      const now = services.now();
      row.status = 'finishing';
      if (now - began >= SLOW_FINISH_MS) row.slowFinish = true;
      services.changed();
      if (now - logged >= ASSEMBLING_LOG_MS) {
        logged = now;
        log(run, `still assembling after ${Math.round((now - began) / 1000)} s`);
      }
      await services.wait(row.slowFinish ? SLOW_LOOK_MS : pause, signal);
      const session = await readSession(run);
      run.attempts = 0;
      if (session.status !== 'composing') return session;
    }
  } finally {
    delete row.slowFinish;
    run.assemblingMs += services.now() - began;
  }
}

function finish({ job, services }: Run, { result }: UploadSession): void {
  const { row, file, purpose } = job;
  Object.assign(row, { status: 'complete', loaded: file.size, error: null });
  if (result?.drive_item_id != null) row.itemId = String(result.drive_item_id);
  if (typeof result?.same_name === 'string') row.sameName = result.same_name;
  if (purpose === 'drive' && result?.same_name === null) row.newFile = true;
  services.changed();
}
