/*
 * Registers the channels through which a page reads the update state and changelog and triggers
 * update actions. Each channel gives a schema for its arguments, and apart from `openDownload` the
 * work is done by the imported functions.
 */
import { shell } from 'electron';
import { z } from 'zod';
import { fromMainWindow, fromOwnPage, handlePageRequest, onPageMessage } from '../ipc/pageMessages';
import { isWebAddress } from '../links/isWebAddress';
import { allowUpdates } from './allowUpdates';
import { getUpdateAddress } from './checkForUpdates';
import { readChangelog } from './readChangelog';
import { requestCheck } from './requestCheck';
import { restartToUpdate } from './restartToUpdate';
import { simulateUpdate } from './simulateUpdate';
import { showPendingUpdatePanel } from './updateControls';
import { setPageBusy, setPageRecording } from './updateHold';
import { getUpdateState } from './updateState';

async function openDownload(): Promise<void> {
  const address = getUpdateAddress();
  if (getUpdateState().phase === 'available' && address && isWebAddress(address)) await shell.openExternal(address);
}

export function installUpdateHandlers(): void {
  handlePageRequest(
    'updates:get-state',
    z.tuple([]),
    (event) => {
      // The main window's page asks for the state once it can run code, so a panel request that
      // had to wait is delivered now.
      if (fromMainWindow(event)) showPendingUpdatePanel();
      return getUpdateState();
    },
    { from: fromOwnPage },
  );
  handlePageRequest('updates:get-changelog', z.tuple([]), readChangelog);
  handlePageRequest('updates:simulate', z.tuple([z.unknown()]), (_event, wanted) => simulateUpdate(wanted));
  onPageMessage('updates:check', z.tuple([]), requestCheck);
  // The wrapper drops the event. Passed on directly, it would become `isStillWanted`, and the
  // later call of `isWanted()` would throw.
  onPageMessage('updates:restart', z.tuple([]), () => restartToUpdate());
  onPageMessage('updates:open-download', z.tuple([]), openDownload);
  onPageMessage('updates:allow', z.tuple([]), allowUpdates);
  // Any value other than `true` counts as off, so 1 or 'true' clears the flag.
  onPageMessage('updates:busy', z.tuple([z.unknown()]), (_event, on) => setPageBusy(on === true));
  onPageMessage('updates:recording', z.tuple([z.unknown()]), (_event, on) => setPageRecording(on === true));
}
