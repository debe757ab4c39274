import { useSyncExternalStore } from 'react';

/** Where the player is. It moves several times a second: only what shows the moment itself is drawn anew for it. */
export class Playback {
  private position = 0;
  private readonly listeners = new Set<() => void>();

  get seconds(): number {
    return this.position;
  }

  moveTo(seconds: number): void {
    this.position = seconds;
    for (const listener of this.listeners) listener();
  }

  readonly subscribe = (listener: () => void): (() => void) => {
    this.listeners.add(listener);
    return () => void this.listeners.delete(listener);
  };
}

/** What follows from the position; the component is drawn again when that changes. */
export const usePlayback = <Value>(playback: Playback, valueAt: (seconds: number) => Value): Value =>
  useSyncExternalStore(playback.subscribe, () => valueAt(playback.seconds));
