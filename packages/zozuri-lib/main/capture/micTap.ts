import { getSidecarPaths } from '../getSidecarPaths';
import type { LibraryLog } from '../libraryLog';
import { peakOf } from './levelMeter';
import { type SoundProgram, startSoundProgram } from './startSoundProgram';

interface Options {
  platform: NodeJS.Platform;
  log: LibraryLog;
  onChunk: () => void;
  /** Called with the microphone's audio. Silence at the beginning is skipped. */
  onSound: (chunk: Uint8Array) => void;
}

/**
 * Records the microphone with a native program if the main page receives only silence, which happens on macOS. The
 * program starts at most once per capture.
 */
export function createMicTap({ platform, log, onChunk, onSound }: Options) {
  let program: SoundProgram | null = null;
  let isPrimary = false;
  let mayStart = platform === 'darwin';

  function forget() {
    program = null;
    isPrimary = false;
  }

  return {
    mayStart: () => mayStart,
    /** True when the audio of the native program is used instead of the main page's audio. */
    isPrimary: () => isPrimary,
    start(): void {
      if (!mayStart) return;
      mayStart = false;
      const path = getSidecarPaths({ platform }).micTap;
      if (!path) {
        log.info('[zozuri] [mic-tap] not installed');
        return;
      }
      let chunks = 0;
      program = startSoundProgram({
        path,
        name: 'mic-tap',
        log,
        onEnd: forget,
        onSound(chunk) {
          chunks += 1;
          onChunk();
          const peak = isPrimary ? 0 : peakOf(chunk);
          if (peak > 0) {
            isPrimary = true;
            const signal = `peakAmp=${peak} after ${chunks} chunks`;
            log.info(`[zozuri] [mic-tap] native mic has signal (${signal}) — native AEC mic now primary`);
          }
          if (isPrimary) onSound(chunk);
        },
      });
    },
    /**
     * Called when the user chooses a microphone. Stops the native program, so that the main page records the chosen
     * microphone.
     */
    release(): void {
      mayStart = false;
      if (!program) return;
      log.info('[zozuri] [mic-tap] releasing native mic — user picked an input explicitly');
      program.stop();
      forget();
    },
    stop(): void {
      mayStart = false;
      program?.stop();
      forget();
    },
  };
}
