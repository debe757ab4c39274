import type { CaptureSettings } from './captureSettings';

const LEVEL_EVERY_MS = 100;
const LOG_EVERY_MS = 5000;
/** Blocks of pure zeros: what a microphone gives that is switched off, or that something else keeps. */
const SILENT_BLOCKS = 25;
const DEAD_BLOCKS = 50;

export interface MicrophoneLevel {
  level: number;
  silent: boolean;
}

interface Watched {
  settings: CaptureSettings;
  isMuted: () => boolean;
  sendLevel: (level: MicrophoneLevel) => void;
  /** So long nothing but zeros has come that the host should try its own way to the microphone. */
  onDead: () => void;
}

function peakOf(samples: Int16Array): number {
  let peak = 0;
  for (const sample of samples) peak = Math.max(peak, Math.abs(sample));
  return peak;
}

/** Looks at every block of one opened microphone. */
export function createMicrophoneMeter({ settings: { log }, isMuted, sendLevel, onDead }: Watched) {
  let blocks = 0;
  let zeros = 0;
  let silentRun = 0;
  let toldLevelAt = Number.NEGATIVE_INFINITY;
  let loggedAt = Number.NEGATIVE_INFINITY;

  return (samples: Int16Array): void => {
    const peak = peakOf(samples);
    const level = Math.min(1, peak / 32_768);
    const now = performance.now();
    blocks += 1;
    if (now - loggedAt >= LOG_EVERY_MS) {
      loggedAt = now;
      log.info(`[zozuri mic] chunk #${blocks} peakAmp=${peak} silent=${silentRun}/${zeros}`);
    }
    if (now - toldLevelAt >= LEVEL_EVERY_MS) {
      toldLevelAt = now;
      sendLevel({ level, silent: silentRun >= SILENT_BLOCKS });
    }
    if (peak > 0) {
      if (silentRun >= SILENT_BLOCKS) sendLevel({ level, silent: false });
      silentRun = 0;
      return;
    }
    zeros += 1;
    silentRun = isMuted() ? 0 : silentRun + 1;
    if (silentRun === SILENT_BLOCKS) sendLevel({ level: 0, silent: true });
    if (silentRun === DEAD_BLOCKS) {
      log.error(`[zozuri mic] ${DEAD_BLOCKS} consecutive silent chunks`);
      onDead();
    }
  };
}
