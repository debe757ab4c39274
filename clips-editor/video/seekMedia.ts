import { waitForMediaEvent } from '../../renderer/foundation/utils/waitForMediaEvent';

const SAME_TIME = 0.01;

/** Resolves when the player has reached the given time. */
export async function seekMedia(player: HTMLMediaElement, time: number): Promise<void> {
  if (Math.abs(player.currentTime - time) < SAME_TIME) return;
  const arrived = waitForMediaEvent(player, 'seeked');
  player.currentTime = time;
  await arrived;
}
