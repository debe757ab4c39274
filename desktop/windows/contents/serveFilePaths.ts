import type { DevToolsSession } from '../chromium/DevToolsConnection';

const LOADED_ENOUGH_MS = 300;
const GROUP = 'file paths';

/**
 * Tells the bridge script the paths of files that the user has dropped, pasted or chosen. The host can read these paths
 * only while the page is paused. So the bridge script pauses at a `debugger` statement until the host has written the
 * paths into its variables.
 */
export function serveFilePaths(page: DevToolsSession): void {
  const switchOn = () => {
    // Turns the debugger off and on again. After a crash of the page, Chromium reports that the debugger is on,
    // although it no longer pauses the script.
    page.tell('Debugger.disable');
    page.tell('Debugger.enable', {});
  };
  // The debugger makes scripts load 10% slower, so it is turned on only after the page has loaded.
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
