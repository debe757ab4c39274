import { atSessionEnd } from '../../foundation/session/sessionLife';

const CHANNEL = 'dadizi-notepad-outbox';
const lockOf = (id: string) => `notepad-window-${id}`;

/** Names this page among those that write notes on the device. */
export const thisWindow: string = globalThis.crypto?.randomUUID?.() ?? `${Date.now()}-${Math.random()}`;

const locks = () => (typeof navigator === 'undefined' ? undefined : navigator.locks);

let letGo: (() => void) | null = null;
atSessionEnd(() => {
  letGo?.();
  letGo = null;
});

/** Tells the other windows that this one lives, and sends by itself what is typed in it. */
export function showThisWindow(): void {
  if (letGo) return;
  // Held until the sign-out, or for as long as the page lives, however it ends.
  const ending = new Promise<void>((resolve) => {
    letGo = resolve;
  });
  void locks()?.request(lockOf(thisWindow), () => ending);
  if (typeof BroadcastChannel === 'undefined') return;
  const channel = new BroadcastChannel(CHANNEL);
  channel.postMessage(thisWindow);
  channel.close();
}

/** The other windows that still send their own changes. */
export async function livingWindows(): Promise<Set<string>> {
  const { held = [] } = (await locks()?.query()) ?? {};
  const prefix = lockOf('');
  const ids = held.flatMap(({ name }) => (name?.startsWith(prefix) ? name.slice(prefix.length) : []));
  return new Set(ids.filter((id) => id !== thisWindow));
}

/** Calls back each time another window that has typed something ends. Answers how to stop. */
export function whenWindowsEnd(takeOver: () => void): () => void {
  if (typeof BroadcastChannel === 'undefined') return () => {};
  const channel = new BroadcastChannel(CHANNEL);
  const waitFor = (id: string) => void locks()?.request(lockOf(id), async () => takeOver());
  channel.onmessage = ({ data }: MessageEvent<unknown>) => {
    if (typeof data === 'string') waitFor(data);
  };
  // Some have told of themselves before this window could hear it.
  void livingWindows().then((living) => {
    for (const id of living) waitFor(id);
  });
  return () => channel.close();
}
