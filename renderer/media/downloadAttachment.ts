import { absoluteUrl, withSessionParam } from '../foundation/addresses';
import { isDesktopBuild } from '../foundation/identity/appIdentity';
import { platform } from '../foundation/platform/platform';
import { getLocalPref } from '../preferences/localPref';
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

/** Under which the host knows the running downloads of a file. */
const downloadName = (source: string) => source.replace(/[^a-z0-9]+/gi, '');

/** Asks the host for the file; it lets the person choose the place. */
export function downloadAttachment(file: DownloadDescription & { sessionId?: string | null }): void {
  const { id, fileId, name, sessionId, apiDownloadPath } = file;
  const source = sourceOf(file);
  if (!source) return;
  const ownAddress = isDesktopBuild && sessionId ? tenantApiUrl(apiDownloadPath) : '';
  const url = ownAddress || withSessionParam(absoluteUrl(source), sessionId ?? '');
  if (!isDesktopBuild) {
    window.open(url, '_blank', 'noopener');
    return;
  }
  platform.ipc.send('downloadFile', {
    uuid: downloadName(source),
    url,
    ...(ownAddress ? { headers: documentRequestHeaders(sessionId) } : {}),
    fileName: name,
    directory: getLocalPref().downloadFolder,
    msgId: id,
    ...(fileId == null ? {} : { fileId }),
  });
}

export function stopDownload(file: DownloadDescription): void {
  platform.ipc.send('downloadCancel', downloadName(sourceOf(file)));
}
