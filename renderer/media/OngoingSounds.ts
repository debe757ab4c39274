import { createContext } from 'react';

export interface SoundOf {
  messageId: string;
  fileId: number | undefined;
}

const keyOf = ({ messageId, fileId }: SoundOf) => `${messageId} ${fileId}`;

/**
 * Keeps audio playing after its player has scrolled out of view. When the player is shown again, `take` returns the
 * audio to it.
 */
export class OngoingSounds {
  private readonly sounds = new Map<string, HTMLAudioElement>();
  private isOver = false;

  constructor(private readonly hasMessage: (messageId: string) => boolean) {}

  /** Called when a player is removed from the page while its audio is playing. */
  keep(of: SoundOf, sound: HTMLAudioElement): void {
    if (this.isOver || !this.hasMessage(of.messageId)) sound.pause();
    else this.sounds.set(keyOf(of), sound);
  }

  take(of: SoundOf): HTMLAudioElement | undefined {
    const sound = this.sounds.get(keyOf(of));
    this.sounds.delete(keyOf(of));
    return sound?.paused ? undefined : sound;
  }

  end(): void {
    this.isOver = true;
    for (const sound of this.sounds.values()) sound.pause();
    this.sounds.clear();
  }
}

/** Null outside the message list. Audio then stops as soon as its player is removed from the page. */
export const OngoingSoundsContext = createContext<OngoingSounds | null>(null);
