import { atSessionEnd } from '../../foundation/session/sessionLife';

const CHANNEL = 'dadizi-notepad-outbox';
const lockOf = (id: string) => `notepad-window-${id}`;

export const thisWindow: string = globalThis.crypto?.randomUUID?.() ?? `${Date.now()}-${Math.random()}`;

const locks = () => (typeof navigator === 'undefined' ? undefined : navigator.locks);

let letGo: (() => void) | null = null;
atSessionEnd(() => {
  letGo?.();
  letGo = null;
});

/** Tells the other windows that this window is open, so that they don't send its changes. */
export function announceThisWindow(): void {
  if (letGo) return;
  // This lock shows the other windows that this one is open. The browser releases it even if the page crashes.
  const ending = new Promise<void>((resolve) => {
    letGo = resolve;
  });
  void locks()?.request(lockOf(thisWindow), () => ending);
  if (typeof BroadcastChannel === 'undefined') return;
  const channel = new BroadcastChannel(CHANNEL);
  channel.postMessage(thisWindow);
  channel.close();
}

/** IDs of the other open windows, which send their own changes. */
export async function otherOpenWindows(): Promise<Set<string>> {
  const { held = [] } = (await locks()?.query()) ?? {};
  const prefix = lockOf('');
  const ids = held.flatMap(({ name }) => (name?.startsWith(prefix) ? name.slice(prefix.length) : []));
  return new Set(ids.filter((id) => id !== thisWindow));
}

/**
 * Calls `takeOver` each time another window closes. The returned function ends this for windows that open later, but
 * not for those already open.
 */
export function onOtherWindowClosed(takeOver: () => void): () => void {
  if (typeof BroadcastChannel === 'undefined') return () => {};
  const channel = new BroadcastChannel(CHANNEL);
  // Calls `takeOver` only after this window has released the lock again. Until then, `otherOpenWindows` would still
  // count the closed window.
  const waitFor = (id: string) =>
    void locks()
      ?.request(lockOf(id), async () => {})
      .then(takeOver);
  channel.onmessage = ({ data }: MessageEvent<unknown>) => {
    if (typeof data === 'string') waitFor(data);
  };
  // Windows announce themselves only when they open, so this looks up those that are already open.
  void otherOpenWindows().then((living) => {
    for (const id of living) waitFor(id);
  });
  return () => channel.close();
}
