import { useSyncExternalStore } from 'react';

/**
 * Position of the player. It changes several times per second, so only components that call `usePlayback` are rendered
 * again.
 */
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

/**
 * Returns a value that depends on the playback position. The component is rendered again only when the value changes.
 */
export const usePlayback = <Value>(playback: Playback, valueAt: (seconds: number) => Value): Value =>
  useSyncExternalStore(playback.subscribe, () => valueAt(playback.seconds));
