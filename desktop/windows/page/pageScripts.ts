import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { Script } from 'node:vm';
import { addSourceStreams } from './addSourceStreams';
import { createIpcRenderer } from './createIpcRenderer';
import { createMessageCodec } from './createMessageCodec';
import { createMessageOrder } from './createMessageOrder';
import { createPageNotification } from './createPageNotification';
import { createWorldLink } from './createWorldLink';
import { joinLongLine } from './joinLongLine';
import { joinPageWorld } from './joinPageWorld';
import { type BridgeConfig, startBridge } from './startBridge';
import { watchPage } from './watchPage';

export const BRIDGE_WORLD = 'desktop-bridge';
export const BINDING = '__desktopPost';
export const RECEIVER = '__desktopReceive';
export const ASK_ADDRESS = 'https://desktop-bridge.invalid/';
export const askToken = randomUUID();
/** Channels of the layer itself: a page asks which screen or window it may see, and for the stream of one by its id. */
export const sourceChannels = {
  grant: 'desktop:grant-source',
  offer: 'desktop:offer-source',
  release: 'desktop:release-source',
};
/** Characters that Chromium's debugging pipe still carries without delay. */
export const LONG_TEXT = 1 << 18;
const meetingName = randomUUID();

const wholeScript = (...lines: string[]) => lines.join('\n');

/** For the page's own world. */
export const pageWorldScript = `(${joinPageWorld})(${createWorldLink}, ${createPageNotification}, ${addSourceStreams}, '${meetingName}');`;

const parts = `{
  createWorldLink: ${createWorldLink},
  createMessageCodec: ${createMessageCodec},
  createMessageOrder: ${createMessageOrder},
  createIpcRenderer: ${createIpcRenderer},
  joinLongLine: ${joinLongLine},
  watchPage: ${watchPage},
}`;

export interface BridgeSource {
  path: string;
  /** What the application adds to the script's `process.argv`. */
  values: readonly string[];
  text: string;
  error: Error | null;
}

/** A bridge script that can't be read or parsed leaves its page without a bridge; the host hears of it. */
export function readBridgeSource(path: string, values: readonly string[] = []): BridgeSource {
  try {
    const text = readFileSync(path, 'utf8');
    new Script(`(function () {${text}\n})`, { filename: path });
    return { path, values, text, error: null };
  } catch (error) {
    return { path, values, text: '', error: error as Error };
  }
}

/** For the bridge's own world, in every document. */
export function bridgeWorldScript(
  source: BridgeSource | null,
  { home, keysWatched, longLineAddress }: Pick<BridgeConfig, 'home' | 'keysWatched' | 'longLineAddress'>,
): string {
  const config: BridgeConfig = {
    binding: BINDING,
    receiver: RECEIVER,
    meetingName,
    askAddress: ASK_ADDRESS,
    askToken,
    home,
    keysWatched,
    sourceChannels,
    longText: LONG_TEXT,
    longLineAddress,
    process: source ? processFacts(source.values) : {},
  };
  const script =
    source && !source.error ? wholeScript('function (require, process, exports, module) {', source.text, '}') : 'null';
  return wholeScript(`(${startBridge})(${parts}, ${JSON.stringify(config)},`, `${script});`);
}

/** What Electron shows of `process` to a sandboxed bridge script. */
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
