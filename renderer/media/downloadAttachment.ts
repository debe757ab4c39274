import { absoluteUrl, withSessionParam } from '../foundation/addresses';
import { isDesktopBuild } from '../foundation/identity/appIdentity';
import { platform } from '../foundation/platform/platform';
import { atSessionEnd } from '../foundation/session/sessionLife';
import type { AppThunk } from '../foundation/store/store';
import { showToast } from '../foundation/utils/showToast';
import { getLocalPref } from '../preferences/localPref';
import { renewFile } from './renewFile';
import { documentRequestHeaders, tenantApiUrl } from './tenantApiUrl';

type Id = string | number;

/** What is needed to bring an attachment to the person's disk. */
export interface DownloadDescription {
  /** Progress is told under it. */
  id?: Id;
  fileId?: Id | null;
  name?: string;
  downloadUrl?: string;
  /** Where the tenant itself serves the file. */
  apiDownloadPath?: string;
  /** The address of a small picture, for a file without one of its own. */
  mainImage?: string;
}

const sourceOf = ({ downloadUrl, mainImage }: DownloadDescription): string =>
  downloadUrl || mainImage?.replace('thumb_only', 'media_only') || '';

/** Under which the host knows the running downloads of a file. Its address changes each time that the chat is read. */
const downloadName = (file: DownloadDescription) =>
  file.fileId == null ? sourceOf(file).replace(/[?#].*$/s, '') : `file ${file.fileId}`;

/** What was asked for, by its name there: an address may run out before the host comes to it. */
const asked = new Map<string, DownloadDescription>();
atSessionEnd(() => asked.clear());

/** Asks the host for the file; it lets the person choose the place, unless they have done so already. */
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

/** The address that the host was given has run out: the file comes from the one that it has now. */
export const downloadFromNewAddress =
  (name: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const file = asked.get(name);
    const renewed = file && (await dispatch(renewFile(file.fileId)));
    if (!renewed?.downloadUrl) {
      showToast('downloading_failed_please_try_again_later', 'error');
      return;
    }
    const { downloadUrl, apiDownloadPath } = renewed;
    downloadAttachment({ ...file, downloadUrl, apiDownloadPath, sessionId: getState().auth.sessionId }, true);
  };

export function stopDownload(file: DownloadDescription): void {
  platform.ipc.send('downloadCancel', downloadName(file));
}
