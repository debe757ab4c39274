import { session } from 'electron';
import { z } from 'zod';
import { getWindowRaiseTrace } from '../diagnostics/windowRaiseTrace';
import { hostLog } from '../hostLog';
import { getMainWindow, releasePageEvents, sendToRenderer } from '../startup/hostState';
import { sendPrefilledDomain } from '../startup/prefilledDomain';
import { fromMainPage, handlePageRequest, onPageMessage } from './pageMessages';
import { windowScreenshot } from './windowScreenshot';

/**
 * Clears the cache and the storage. The page must wait for the result, because anything that it stores earlier would be
 * deleted too.
 */
async function clearWebData(): Promise<void> {
  hostLog.info('[clearCache] clearing session and storage cache.');
  const { defaultSession } = session;
  const cleared = Promise.all([defaultSession.clearCache(), defaultSession.clearStorageData()]);
  defaultSession.flushStorageData();
  await cleared;
}

/**
 * Called when a new page listens to the host's events. The page assumes that its window has the keyboard focus. If it
 * was reloaded in the background, the host must correct this.
 */
function onPageListening(): void {
  releasePageEvents();
  if (!getMainWindow()?.isFocused()) sendToRenderer('blur');
}

const analyticsEvent = z.object({ event: z.string().catch('unknown') });

export function installPageReportHandlers(): void {
  onPageMessage(
    'errorInWindow',
    z.tuple([z.string()]),
    (_event, message) => {
      hostLog.error('[errorInWindow] mainWindow');
      hostLog.error(message);
    },
    { from: fromMainPage },
  );
  onPageMessage('page:listening', z.tuple([]), onPageListening);
  handlePageRequest('clearCache', z.tuple([]), clearWebData);
  onPageMessage('initAnalytics', z.tuple([]), sendPrefilledDomain);
  onPageMessage(
    'trackAnalyticsEvent',
    z.tuple([analyticsEvent]),
    (_event, { event }) => hostLog.debug(`[analytics] ai_notepad event: ${event}`),
    { from: fromMainPage },
  );
}

export function installDiagnosticsHandlers(): void {
  const fromBoth = { from: fromMainPage };
  handlePageRequest('get-window-raise-trace', z.tuple([]), () => ({ text: getWindowRaiseTrace() }), fromBoth);
  handlePageRequest(
    'capture-window-screenshot',
    z.tuple([z.unknown()]),
    (event, cap) => windowScreenshot(event.sender, cap),
    fromBoth,
  );
  onPageMessage('set-log-level', z.tuple([z.string()]), (_event, level) => hostLog.setFileLevel(level), fromBoth);
}
