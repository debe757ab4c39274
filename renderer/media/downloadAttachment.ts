import { absoluteUrl, withSessionParam } from '../foundation/addresses';
import { isDesktopBuild } from '../foundation/identity/appIdentity';
import { platform } from '../foundation/platform/platform';
import { atSessionEnd } from '../foundation/session/sessionLife';
import type { AppThunk } from '../foundation/store/store';
import { showToast } from '../foundation/utils/showToast';
import { getLocalPref } from '../preferences/localPref';
import { refreshFileAddresses } from './refreshFileAddresses';
import { documentRequestHeaders, tenantApiUrl } from './tenantApiUrl';

type Id = string | number;

export interface DownloadDescription {
  /** The ID under which the progress is reported: the message's, or in a viewer the file's. */
  id?: Id;
  fileId?: Id | null;
  name?: string;
  downloadUrl?: string;
  /** Path of the file on the company's server. Used instead of `downloadUrl` when possible. */
  apiDownloadPath?: string;
  /** Address of a thumbnail. If `downloadUrl` is missing, the address of the full file is derived from this one. */
  mainImage?: string;
}

const sourceOf = ({ downloadUrl, mainImage }: DownloadDescription): string =>
  downloadUrl || mainImage?.replace('thumb_only', 'media_only') || '';

/**
 * Returns the file's ID or address, by which the host process identifies a download. The address loses its query,
 * because the signature in it changes each time the chat is loaded.
 */
const downloadName = (file: DownloadDescription) =>
  file.fileId == null ? sourceOf(file).replace(/[?#].*$/s, '') : `file ${file.fileId}`;

/** Requested downloads, keyed by `downloadName`. Needed to retry a download whose address has expired. */
const asked = new Map<string, DownloadDescription>();
atSessionEnd(() => asked.clear());

/** Tells the host to download a file. In a browser tab, where there is no host, the file opens in another tab. */
export function downloadAttachment(file: DownloadDescription & { sessionId?: string | null }, isAgain = false): void {
  const { id, fileId, name, sessionId, apiDownloadPath } = file;
  const source = sourceOf(file);
  if (!source) return;
  const ownAddress = isDesktopBuild && sessionId ? tenantApiUrl(apiDownloadPath) : '';
  const url = ownAddress || withSessionParam(absoluteUrl(source), sessionId ?? '');
  if (!isDesktopBuild) {
    window.open(url, '_blank', 'noopener');
    return;
  }
  const uuid = downloadName(file);
  asked.set(uuid, file);
  platform.ipc.send('downloadFile', {
    uuid,
    url,
    ...(ownAddress ? { headers: documentRequestHeaders(sessionId) } : {}),
    fileName: name,
    directory: getLocalPref().downloadFolder,
    msgId: id,
    ...(fileId == null ? {} : { fileId }),
    ...(isAgain ? { isAgain } : {}),
  });
}

/** Retries a download whose address has expired, using a new address. */
export const downloadFromNewAddress =
  (name: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const file = asked.get(name);
    const renewed = file && (await dispatch(refreshFileAddresses(file.fileId)));
    if (!renewed?.downloadUrl) {
      showToast('downloading_failed_please_try_again_later', 'error', { autoClose: false });
      return;
    }
    const { downloadUrl, apiDownloadPath } = renewed;
    downloadAttachment({ ...file, downloadUrl, apiDownloadPath, sessionId: getState().auth.sessionId }, true);
  };

export function stopDownload(file: DownloadDescription): void {
  platform.ipc.send('downloadCancel', downloadName(file));
}
