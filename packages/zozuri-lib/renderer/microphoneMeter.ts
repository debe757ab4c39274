import type { CaptureSettings } from './captureSettings';

const LEVEL_EVERY_MS = 100;
const LOG_EVERY_MS = 5000;
/**
 * If the audio contains only zeros for this many seconds, the microphone is turned off or blocked by another program.
 */
const SILENT_SECONDS = 1;
const DEAD_SECONDS = 2;

export interface MicrophoneLevel {
  level: number;
  silent: boolean;
}

interface Watched {
  settings: CaptureSettings;
  isMuted: () => boolean;
  /** True to report the volume continuously. Otherwise, only the beginning and the end of silence are reported. */
  wantsLevels: boolean;
  sendLevel: (level: MicrophoneLevel) => void;
  /**
   * Called when the microphone has delivered only zeros for a while. The host can then record it with a native program.
   */
  onDead: (silentBlocks: number) => void;
}

function peakOf(samples: Int16Array): number {
  let peak = 0;
  for (const sample of samples) peak = Math.max(peak, Math.abs(sample));
  return peak;
}

/** Measures the volume of an open microphone, and notices when it delivers only silence. */
export function createMicrophoneMeter({ settings, isMuted, wantsLevels, sendLevel, onDead }: Watched) {
  const { log, sampleRate } = settings;
  let blocks = 0;
  let zeros = 0;
  let silentRun = 0;
  let silentSeconds = 0;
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
    if (wantsLevels && now - toldLevelAt >= LEVEL_EVERY_MS) {
      toldLevelAt = now;
      sendLevel({ level, silent: silentSeconds >= SILENT_SECONDS });
    }
    if (peak > 0) {
      if (silentSeconds >= SILENT_SECONDS) sendLevel({ level, silent: false });
      silentRun = 0;
      silentSeconds = 0;
      return;
    }
    zeros += 1;
    const before = silentSeconds;
    silentRun = isMuted() ? 0 : silentRun + 1;
    silentSeconds = isMuted() ? 0 : before + samples.length / sampleRate;
    const reaches = (seconds: number) => before < seconds && silentSeconds >= seconds;
    if (reaches(SILENT_SECONDS)) sendLevel({ level: 0, silent: true });
    if (reaches(DEAD_SECONDS)) {
      log.error(`[zozuri mic] ${silentRun} consecutive silent chunks`);
      onDead(silentRun);
    }
  };
}
