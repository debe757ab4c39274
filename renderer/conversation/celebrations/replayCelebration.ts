import { getLocalPref } from '../../preferences/localPref';
import { detectCelebration } from './detectCelebration';

type CelebrationPlace = 'conversation' | 'thread';

interface CelebrationReplay {
  effect: string;
  where: CelebrationPlace;
}

/** Called when the user wants to see a celebration effect again. `CelebrationOverlay` adds its listener here. */
export const celebrationReplayListeners = new Set<(replay: CelebrationReplay) => void>();

export const celebrationEffectsOn = (): boolean => getLocalPref().celebrationEffects !== false;

/** Plays the celebration effect of a text again. False when the text has no effect. */
export function replayCelebration(text: string, where: CelebrationPlace): boolean {
  const effect = detectCelebration(text);
  if (!effect) return false;
  for (const play of celebrationReplayListeners) play({ effect, where });
  return true;
}
