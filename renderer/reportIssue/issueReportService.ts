/*
 * Uploads files and files reports on the server whose base address the caller passes in. Both
 * operations share one POST helper and one tolerant reader for response bodies, but they fail
 * differently: an upload logs the error and resolves to null, while filing a report throws an
 * error that carries the HTTP status. Uploads come first, because the records they return become
 * the attachments of the report.
 */
import { log } from '../foundation/log/log';
import { IssueReportError } from './IssueReportError';
import { stringField } from './reportHelpers';

/**
 * Applies to each request separately, so a repeated upload gets a new 30 seconds.
 */
const TIMEOUT_MS = 30_000;

export interface UploadedFile {
  url: string;
  storage_key?: string;
  filename: string;
  content_type: string;
  size: number;
}

interface FiledReport {
  issueId: string | null;
  /** True when the server had already received the report. */
  duplicateSubmission: boolean;
}

/**
 * Doesn't use the app's own request functions, because they need a session. Users can send reports before they sign in.
 */
const post = (address: string, body: BodyInit, headers: Record<string, string> = {}): Promise<Response> =>
  fetch(address, {
    method: 'POST',
    headers: { Accept: 'application/json', ...headers },
    body,
    credentials: 'omit',
    signal: AbortSignal.timeout(TIMEOUT_MS),
  });

async function readRecord(response: Response): Promise<Record<string, unknown>> {
  // A body that isn't JSON ends up as an empty record, so callers can check single fields without
  // handling a parse error.
  const body: unknown = await response.json().catch(() => null);
  return typeof body === 'object' && body !== null ? (body as Record<string, unknown>) : {};
}

/** Uploads a file. Returns null after an error. */
async function upload(base: string, file: File): Promise<UploadedFile | null> {
  const form = new FormData();
  form.set('file', file);
  try {
    // A function, not a promise, so that the second attempt starts a new request with its own
    // timeout signal.
    const send = () => post(`${base}/api/issue_reports/upload_file`, form);
    // Tries again after a lost connection, because the report isn't sent if one of the user's files is missing.
    const response = await send().catch((error) => (error?.name === 'TimeoutError' ? Promise.reject(error) : send()));
    const body = await readRecord(response);
    // An HTTP success alone isn't enough: without an address, the report could not refer to the
    // file.
    if (response.ok && body.success === true && typeof body.url === 'string') {
      const storageKey = stringField(body, 'storage_key');
      return {
        url: body.url,
        ...(storageKey && { storage_key: storageKey }),
        filename: typeof body.filename === 'string' ? body.filename : file.name,
        content_type: typeof body.content_type === 'string' ? body.content_type : file.type,
        size: typeof body.size === 'number' ? body.size : file.size,
      };
    }
    log.error('[issueReportService/upload]', `upload refused: HTTP ${response.status}`, {
      serverMessage: stringField(body, 'message'),
      filename: file.name,
      type: file.type,
      size: file.size,
    });
  } catch (error) {
    log.error('[issueReportService/upload]', 'upload failed', error);
  }
  return null;
}

function explanationOf(body: Record<string, unknown>): string | null {
  if (typeof body.message === 'string' && body.message) return body.message;
  // `['One', 2, 'Two']` gives "One, Two". A list without strings joins to an empty text, which
  // becomes null.
  const errors = Array.isArray(body.errors) ? body.errors : [];
  return errors.filter((error) => typeof error === 'string').join(', ') || null;
}

/** Sends the report. Rejects with an `IssueReportError`. */
async function create(base: string, report: object): Promise<FiledReport> {
  const json = { 'Content-Type': 'application/json' };
  const response = await post(`${base}/api/issue_reports`, JSON.stringify(report), json).catch((error) => {
    log.error('[issueReportService/create]', 'transport failure', error);
    // Status 0 marks a request that got no HTTP response, to tell it from a rejection by the
    // server.
    throw new IssueReportError(0);
  });
  const body = await readRecord(response);
  if (!response.ok) {
    const message = explanationOf(body);
    log.error('[issueReportService/create]', `rejected: HTTP ${response.status}`, message);
    throw new IssueReportError(response.status, message);
  }
  // The report has been filed at this point, so an unreadable body leads to a null ID and not to
  // an error.
  const issueId = typeof body.issue_id === 'string' ? body.issue_id : null;
  log.info('[issueReportService/create]', `case filed: ${issueId ?? 'id not reported'}`);
  return { issueId, duplicateSubmission: body.duplicate_submission === true };
}

export const issueReportService = { upload, create };
