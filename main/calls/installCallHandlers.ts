/*
 * Connects two messages from the page to the code for calls: one opens the call window, the other
 * sets the login cookie.
 */
import { z } from 'zod';
import { hostLog } from '../hostLog';
import { onPageMessage } from '../ipc/pageMessages';
import { checkForSystemPermissions } from '../permissions/checkForSystemPermissions';
import { getMainWindow } from '../startup/hostState';
import { openWebRtcWindow } from './openWebRtcWindow';
import { setLoginCookie } from './setLoginCookie';

export function installCallHandlers(): void {
  onPageMessage('openWebRtcWindow', z.tuple([z.string()]), async (_event, address) => {
    await checkForSystemPermissions();
    // Looked up only after the wait, since the window may have closed meanwhile.
    const main = getMainWindow();
    if (main) openWebRtcWindow(hostLog, main, main.getNormalBounds(), address);
  });
  // `setLoginCookie` checks both types itself and takes the token first.
  onPageMessage('setLoginCookie', z.tuple([z.unknown(), z.unknown()]), (_event, domain, token) =>
    setLoginCookie(hostLog, token, domain),
  );
}
