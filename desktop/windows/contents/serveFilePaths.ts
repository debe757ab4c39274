import type { DevToolsSession } from '../chromium/DevToolsConnection';

const LOADED_ENOUGH_MS = 300;
const GROUP = 'file paths';

/**
 * Tells a bridge script the paths of files that were dropped, pasted or picked. The script needs them at once and the
 * protocol can only look at objects of a page that stands still: so the script stops at a `debugger` statement, and we
 * write the paths in before it goes on.
 */
export function serveFilePaths(page: DevToolsSession): void {
  const switchOn = () => {
    // In a page that is back after a crash it counts as on, but stops nowhere.
    page.tell('Debugger.disable');
    page.tell('Debugger.enable', {});
  };
  // Held back: with the debugger on, scripts load a tenth slower.
  page.on('Page.loadEventFired', () => setTimeout(switchOn, LOADED_ENOUGH_MS).unref());
  page.on('Debugger.paused', ({ callFrames: [frame] }) => {
    const done = () => page.tell('Debugger.resume', {});
    if (frame?.functionName !== 'readPathsOfFiles') return done();
    writePaths(page, frame.callFrameId).then(done, done);
  });
}

async function writePaths(page: DevToolsSession, callFrameId: string): Promise<void> {
  const evaluate = (expression: string) =>
    page.send('Debugger.evaluateOnCallFrame', { callFrameId, expression, objectGroup: GROUP });
  const { result: files } = await evaluate('found.files');
  if (!files.objectId) return;
  const { result: members } = await page.send('Runtime.getProperties', {
    objectId: files.objectId,
    ownProperties: true,
  });
  const pathOf = async (objectId: string) => (await page.send('DOM.getFileInfo', { objectId })).path;
  const ofFiles = members.filter(({ name }) => name !== 'length');
  const paths = await Promise.all(
    ofFiles.map(({ value }) => (value?.objectId && value.className === 'File' ? pathOf(value.objectId) : '')),
  );
  await evaluate(`found.paths = ${JSON.stringify(paths)}`);
  page.tell('Runtime.releaseObjectGroup', { objectGroup: GROUP });
}
