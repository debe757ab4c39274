/*
 * Fetches one version of a drive file to a given path and turns a failure into a message for the
 * user. The address is checked before the request, and the same check is handed on as `mayFollow`.
 * The original error goes only to the log, while the caller gets a new error whose text depends on
 * the kind of failure.
 */
import { isAllowedDriveUrl } from '../../../common/isAllowedDriveUrl';
import { isDiskFull } from '../../../common/isDiskFull';
import { downloadToFile, WrongSize } from '../../downloads/downloadToFile';
import { DownloadRefused, RedirectRefused } from '../../downloads/fetchFile';
import { hostLog } from '../../hostLog';
import { hostTranslator } from '../../hostTranslator';
import { redactForLog } from '../../redactForLog';

interface Download {
  url: string;
  filePath: string;
  mostBytes: number;
  /** Bytes, as reported by the server. */
  size: number;
}

function textOf(error: unknown): string {
  if (error instanceof RedirectRefused) return 'Invalid download redirect.';
  if (error instanceof DownloadRefused) return hostTranslator.__('drive_host_copy_refused');
  if (error instanceof WrongSize)
    return hostTranslator.__(error.isTooLarge ? 'drive_host_copy_too_large' : 'drive_host_copy_incomplete');
  if (isDiskFull(error)) return hostTranslator.__('drive_host_disk_full');
  return hostTranslator.__('drive_host_copy_not_fetched');
}

/** Downloads a version of a drive file. The address itself grants access, so no session is needed. */
export async function downloadWorkingCopy({ url, filePath, mostBytes, size }: Download): Promise<void> {
  // Outside the `try`, so this message reaches the caller as it is.
  if (!isAllowedDriveUrl(url)) throw new Error('Invalid download address.');
  try {
    const request = { url, destination: filePath, mostBytes, size, mayFollow: isAllowedDriveUrl, isPrivate: true };
    await downloadToFile(request).done;
  } catch (error) {
    // The address grants access by itself, so the message is redacted before it is logged.
    hostLog.error(`[Drive/copies] Download failed: ${redactForLog((error as Error).message)}`);
    throw new Error(textOf(error));
  }
}
