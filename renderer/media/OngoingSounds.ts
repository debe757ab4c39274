import { createContext } from 'react';

/** A sound file of a message. */
export interface SoundOf {
  messageId: string;
  fileId: number | undefined;
}

const keyOf = ({ messageId, fileId }: SoundOf) => `${messageId} ${fileId}`;

/** The sounds whose players are out of sight for now: they go on, and are given back to the players that come again. */
export class OngoingSounds {
  private readonly sounds = new Map<string, HTMLAudioElement>();
  private isOver = false;

  constructor(private readonly hasMessage: (messageId: string) => boolean) {}

  /** A player goes away while its sound is heard. */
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

/** Without one a sound ends with its player. */
export const OngoingSoundsContext = createContext<OngoingSounds | null>(null);
