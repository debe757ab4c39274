import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { Script } from 'node:vm';
import { addSourceStreams } from './addSourceStreams';
import { createIpcRenderer } from './createIpcRenderer';
import { createMessageCodec } from './createMessageCodec';
import { createMessageOrder } from './createMessageOrder';
import { createPageNotification } from './createPageNotification';
import { createWorldLink } from './createWorldLink';
import { openLongMessageSocket } from './openLongMessageSocket';
import { type BridgeConfig, startBridge } from './startBridge';
import { startPageBridge } from './startPageBridge';
import { watchPage } from './watchPage';

export const BRIDGE_WORLD = 'desktop-bridge';
export const BINDING = '__desktopPost';
export const RECEIVER = '__desktopReceive';
export const SYNC_REQUEST_ADDRESS = 'https://desktop-bridge.invalid/';
export const askToken = randomUUID();
/**
 * Channels for screen sharing. With `grant`, a page asks which screen or window it may share. Between `offer` and
 * `release`, the page can open the video stream.
 */
export const sourceChannels = {
  grant: 'desktop:grant-source',
  offer: 'desktop:offer-source',
  release: 'desktop:release-source',
};
/**
 * Number of characters. Longer texts are sent through a WebSocket, because Chromium's DevTools pipe is slow for them.
 */
export const LONG_TEXT_LENGTH = 1 << 18;
const meetingName = randomUUID();

const wholeScript = (...lines: string[]) => lines.join('\n');

/** This script runs in every document, together with the page's own scripts. */
export const pageWorldScript = `(${startPageBridge})(${createWorldLink}, ${createPageNotification}, ${addSourceStreams}, '${meetingName}');`;

const parts = `{
  createWorldLink: ${createWorldLink},
  createMessageCodec: ${createMessageCodec},
  createMessageOrder: ${createMessageOrder},
  createIpcRenderer: ${createIpcRenderer},
  openLongMessageSocket: ${openLongMessageSocket},
  watchPage: ${watchPage},
}`;

export interface BridgeSource {
  path: string;
  /** Arguments that the host adds to the bridge script's `process.argv`. */
  values: readonly string[];
  text: string;
  error: Error | null;
}

/**
 * Reads a bridge script. If that fails or the script has a syntax error, the page has no bridge and the host gets the
 * error.
 */
export function readBridgeSource(path: string, values: readonly string[] = []): BridgeSource {
  try {
    const text = readFileSync(path, 'utf8');
    new Script(`(function () {${text}\n})`, { filename: path });
    return { path, values, text, error: null };
  } catch (error) {
    return { path, values, text: '', error: error as Error };
  }
}

/** Returns the script that runs in every document, but isolated from the page's own scripts. */
export function bridgeWorldScript(
  source: BridgeSource | null,
  { home, keysWatched, longMessageAddress }: Pick<BridgeConfig, 'home' | 'keysWatched' | 'longMessageAddress'>,
): string {
  const config: BridgeConfig = {
    binding: BINDING,
    receiver: RECEIVER,
    meetingName,
    askAddress: SYNC_REQUEST_ADDRESS,
    askToken,
    home,
    keysWatched,
    sourceChannels,
    longText: LONG_TEXT_LENGTH,
    longMessageAddress,
    process: source ? processFacts(source.values) : {},
  };
  const script =
    source && !source.error ? wholeScript('function (require, process, exports, module) {', source.text, '}') : 'null';
  return wholeScript(`(${startBridge})(${parts}, ${JSON.stringify(config)},`, `${script});`);
}

/** Returns the properties that `process` has in a bridge script. Electron has more of them. */
function processFacts(values: readonly string[]): object {
  const { platform, arch, env, versions, execPath } = process;
  return {
    argv: [execPath, ...values],
    platform,
    arch,
    env,
    versions,
    type: 'renderer',
    sandboxed: true,
    contextIsolated: true,
  };
}
