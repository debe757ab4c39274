import type { DevToolsSession } from '../chromium/DevToolsConnection';

const LOADED_ENOUGH_MS = 1000;

/**
 * Tells a bridge script the path of a file that was dropped, pasted or picked. The script needs it at once and the
 * protocol can only look at objects of a page that stands still: so the script stops at a `debugger` statement, and we
 * write the path in before it goes on.
 */
export function serveFilePaths(page: DevToolsSession): void {
  // Held back: with the debugger on, scripts load a tenth slower.
  page.once('Page.loadEventFired', () => setTimeout(() => page.tell('Debugger.enable', {}), LOADED_ENOUGH_MS).unref());
  page.on('Debugger.paused', ({ callFrames: [frame] }) => {
    const done = () => page.tell('Debugger.resume', {});
    if (frame?.functionName !== 'readPathOfFile') return done();
    writePath(page, frame.callFrameId).then(done, done);
  });
}

async function writePath(page: DevToolsSession, callFrameId: string): Promise<void> {
  const { result } = await page.send('Debugger.evaluateOnCallFrame', { callFrameId, expression: 'found.file' });
  if (!result.objectId) return;
  const { path } = await page.send('DOM.getFileInfo', { objectId: result.objectId });
  const expression = `found.path = ${JSON.stringify(path)}`;
  await page.send('Debugger.evaluateOnCallFrame', { callFrameId, expression });
}
