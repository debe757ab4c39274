/*
 * Connects the capture library to this app's message channel and log. The library is installed on
 * the first call of `meetingSound`, and later calls share that installation.
 */
import { installZozuriRenderer } from '../../../../packages/zozuri-lib/renderer';
import { captureWorkletUrl } from '../../../../packages/zozuri-lib/renderer/captureWorkletUrl';
import { log } from '../../../foundation/log/log';
import { platform } from '../../../foundation/platform/platform';

type Listener = (event: unknown, payload?: unknown) => void;

const TAG = '[zozuri-renderer]';

const install = () =>
  installZozuriRenderer({
    send: (channel, payload) => platform.ipc.send(channel, payload),
    // The library's listeners expect an event before the payload, but the platform passes only the
    // payload, so null fills the first place.
    on: (channel: string, listener: Listener) => void platform.ipc.on(channel, (payload) => listener(null, payload)),
    invoke: (channel) => platform.ipc.invoke(channel),
    workletModuleUrl: captureWorkletUrl(),
    log: {
      info: (...values) => log.info(TAG, ...values),
      error: (...values) => log.error(TAG, ...values),
    },
  });

let installed: ReturnType<typeof install> | null = null;

/** Lets the host capture the sound of a meeting through this page. The host decides when to start and stop. */
export function meetingSound(): ReturnType<typeof install> {
  // If the installation throws, `installed` stays null and the next call tries again.
  installed ??= install();
  return installed;
}
