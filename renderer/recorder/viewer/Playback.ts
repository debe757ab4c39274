import { useSyncExternalStore } from 'react';

/**
 * Position of the player. It changes several times per second, so a change renders only components that call
 * `usePlayback`.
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
 * Returns a value that depends on the playback position, such as the current chapter. The component is rendered again
 * only when this value changes.
 */
export const usePlayback = <Value>(playback: Playback, valueAt: (seconds: number) => Value): Value =>
  useSyncExternalStore(playback.subscribe, () => valueAt(playback.seconds));
