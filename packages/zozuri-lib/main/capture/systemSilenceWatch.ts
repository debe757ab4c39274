import type { LibraryLog } from '../libraryLog';

const SHORT_SILENCE_MS = 8500;
const LONG_SILENCE_MS = 60_000;
const ENOUGH_MIC_CHUNKS = 100;
const MOST_RESTARTS = 2;

interface Options {
  platform: NodeJS.Platform;
  log: LibraryLog;
  restart: (attempt: number) => void;
}

/**
 * Restarts the program that records the other participants if nothing was heard from them for a long time, although the
 * user has spoken.
 */
export function createSystemSilenceWatch({ platform, log, restart }: Options) {
  let lastAudibleAt = Date.now();
  let lastChunkAt = Number.NEGATIVE_INFINITY;
  let wasHeard = false;
  let audibleMicChunks = 0;
  let restarts = 0;
  let wasTold = false;

  const silence = () => Date.now() - lastAudibleAt;

  /**
   * Returns the milliseconds of silence after which the recording program is restarted. Longer if the program has
   * worked so far, because the other participants may just be quiet.
   */
  function threshold(): number {
    const isDelivered = platform !== 'darwin' || Date.now() - lastChunkAt <= SHORT_SILENCE_MS;
    return wasHeard && isDelivered ? LONG_SILENCE_MS : SHORT_SILENCE_MS;
  }

  return {
    silence,
    restarts: () => restarts,
    tapStarts() {
      lastAudibleAt = Date.now();
    },
    hearSystem(isAudible: boolean) {
      lastChunkAt = Date.now();
      if (!isAudible) return;
      lastAudibleAt = lastChunkAt;
      wasHeard = true;
      wasTold = false;
      restarts = 0;
      audibleMicChunks = 0;
    },
    hearMic(isAudible: boolean) {
      if (isAudible) audibleMicChunks += 1;
      if (audibleMicChunks <= ENOUGH_MIC_CHUNKS || silence() < threshold()) return;
      if (!wasTold) {
        wasTold = true;
        const inactive = `system audio inactive for ${silence()}ms while mic is active`;
        const effect = 'incoming voice may not be captured (Bluetooth/AirPods issue?)';
        log.warn(`[zozuri] [audiodetect] WARNING: ${inactive} — ${effect}`);
      }
      if (restarts >= MOST_RESTARTS) return;
      restarts += 1;
      lastAudibleAt = Date.now();
      log.info(`[zozuri] [audiodetect] restarting audio-tap (attempt ${restarts}/${MOST_RESTARTS})`);
      restart(restarts);
    },
  };
}
