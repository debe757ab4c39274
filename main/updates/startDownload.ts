import type { UpdateState } from '../../common/updateState';
import { downloadInstaller } from './downloadInstaller';
import type { FeedEntry } from './updateFeed';
import { startFrameworkDownload } from './updateFramework';
import { updaterHost } from './updaterHost';
import { setUpdateState } from './updateState';

/** Downloads the offered version: through Electron's own updater on macOS, and as an installer on Windows. */
export function startDownload({ version, address }: FeedEntry, changes: Partial<UpdateState> = {}): void {
  const isMac = updaterHost.platform === 'darwin';
  setUpdateState({
    ...changes,
    phase: 'downloading',
    availableVersion: version,
    progress: isMac ? null : 0,
    error: null,
    lastCheckedAt: Date.now(),
  });
  if (isMac) startFrameworkDownload();
  else if (address) void downloadInstaller(address);
}
