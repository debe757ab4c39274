import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { DevToolsSession } from '../chromium/DevToolsConnection';
import { createEvent } from '../createEvent';
import { DownloadItem } from './DownloadItem';

/** Creates a `DownloadItem` for each download of the browser. `onStart` can prevent the download. */
export function watchDownloads(
  browser: DevToolsSession,
  downloadsFolder: () => string,
  onStart: (event: ReturnType<typeof createEvent>, item: DownloadItem, frameId: string) => void,
): void {
  const folder = mkdtempSync(join(tmpdir(), 'downloads-'));
  const items = new Map<string, DownloadItem>();
  browser.once('disconnected', () => rmSync(folder, { recursive: true, force: true }));
  browser.tell('Browser.setDownloadBehavior', {
    behavior: 'allowAndName',
    downloadPath: folder,
    eventsEnabled: true,
  });
  browser.on('Browser.downloadWillBegin', (start) => {
    const item = new DownloadItem(start, downloadsFolder());
    items.set(start.guid, item);
    const event = createEvent();
    onStart(event, item, start.frameId);
    if (event.defaultPrevented) browser.tell('Browser.cancelDownload', { guid: start.guid });
  });
  browser.on('Browser.downloadProgress', (progress) => {
    const item = items.get(progress.guid);
    if (progress.state !== 'inProgress') items.delete(progress.guid);
    // `folder` may be outdated, because a test that also controls the browser can change the download folder.
    void item?.onProgress(progress, progress.filePath || join(folder, progress.guid));
  });
}
