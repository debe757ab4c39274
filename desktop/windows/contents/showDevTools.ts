import { findNativeWindow } from '../../x11/findNativeWindow';
import { screen } from '../../x11/screen';
import type { DevToolsSession } from '../chromium/DevToolsConnection';

const NAMING_MS = 100;

/**
 * Shows the developer tools at a useful size on the user's current display. Otherwise, they would be tiny and outside
 * the screen, like every new window of Chromium.
 */
export async function showDevTools(browser: DevToolsSession, targetId: string): Promise<void> {
  const title = `DevTools ${targetId.slice(0, 8)}`;
  const { sessionId } = await browser.send('Target.attachToTarget', { targetId });
  const params = { expression: `document.title = '${title}'` };
  const message = JSON.stringify({ id: 1, method: 'Runtime.evaluate', params });
  // The host finds the window by this title. The title gets lost while the developer tools are still loading, so it is
  // set repeatedly.
  const naming = setInterval(() => browser.tell('Target.sendMessageToTarget', { sessionId, message }), NAMING_MS);
  const found = await findNativeWindow(title).finally(() => clearInterval(naming));
  const { x, y, width, height } = screen.getDisplayNearestPoint(screen.getCursorScreenPoint()).workArea;
  const margin = { x: Math.round(width / 10), y: Math.round(height / 10) };
  found?.hide();
  found?.setBounds({ x: x + margin.x, y: y + margin.y, width: width - 2 * margin.x, height: height - 2 * margin.y });
  found?.show(true);
}
