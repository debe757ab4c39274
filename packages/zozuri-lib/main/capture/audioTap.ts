/*
 * Runs a native program on macOS and Windows and hands the sound that it captures to the caller. A
 * start first deals with the macOS permission, then ends an earlier program, announces the start
 * and launches a new one. `program` and `isProducing` describe the current program, and callers
 * read them to decide whether the page's own sound is still needed. Stopping is final, and also
 * cancels a start that is still waiting.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { desktopCapturer, systemPreferences } from 'electron';
import { messageOf } from '../../../../common/messageOf';
import type { MediaStatus } from '../../../../common/zozuri/zozuriRecords';
import { getSidecarPaths } from '../getSidecarPaths';
import type { LibraryLog } from '../libraryLog';
import type { PermissionNeeded } from './captureOptions';
import { type SoundProgram, startSoundProgram } from './startSoundProgram';

const LONGEST_SCREEN_LIST_MS = 5000;
const LOG_EVERY_CHUNKS = 50;
/**
 * Exit codes of the program that records the computer's sound. On macOS, `REFUSED` means that the user hasn't allowed
 * the recording.
 */
const FAILED = 1;
const REFUSED = 2;

export const isPermissionDenied = (status: string): status is 'denied' | 'restricted' =>
  status === 'denied' || status === 'restricted';

interface Options {
  platform: NodeJS.Platform;
  log: LibraryLog;
  onSound: (chunk: Uint8Array) => void;
  /** Called right before the recording program starts. */
  onStart: () => void;
  onPermissionNeeded: (event: PermissionNeeded) => void;
}

/**
 * Records the computer's sound with a separate program. Does nothing on Linux, where the main page records the sound.
 */
export function createAudioTap({ platform, log, onSound, onStart, onPermissionNeeded }: Options) {
  let program: SoundProgram | null = null;
  let isProducing = false;
  // Set by `stop` and not reset, so a stopped tap can't be started again.
  let isOver = false;

  const screenStatus = () => systemPreferences.getMediaAccessStatus('screen') as MediaStatus;

  /**
   * Requests the list of screens only because macOS then shows the app in its screen recording settings, where the user
   * can allow it.
   */
  async function askForScreens() {
    try {
      const status = screenStatus();
      log.info(`[zozuri] [audiodetect] screen recording permission: ${status}`);
      if (isPermissionDenied(status)) onPermissionNeeded({ permission: 'screen', status });
      const screens = desktopCapturer.getSources({ types: ['screen'], thumbnailSize: { width: 1, height: 1 } });
      // The recording must not depend on a slow screen list, so the wait ends after 5 seconds at
      // the latest. With `ref: false`, the timer doesn't keep the process alive when the list
      // arrives first.
      await Promise.race([screens, wait(LONGEST_SCREEN_LIST_MS, undefined, { ref: false })]);
    } catch (error) {
      log.info(`[zozuri] [audiodetect] screen recording preflight failed: ${messageOf(error)}`);
    }
  }

  function refusedStatus(): PermissionNeeded['status'] {
    try {
      const status = screenStatus();
      // The program can be refused while the system still reports another status, such as
      // "granted". The event then says "refused", so that it doesn't contradict itself.
      return isPermissionDenied(status) ? status : 'refused';
    } catch {
      return 'refused';
    }
  }

  function handleEnd(code: number | null) {
    program = null;
    isProducing = false;
    // Other endings, including a null code, aren't reported as failures. The state above is reset
    // in either case, which lets the page's sound through again.
    if (code !== FAILED && code !== REFUSED) return;
    log.info('[zozuri] [audiodetect] audio-tap failed — the page loopback is now the system audio source');
    if (platform === 'darwin' && code === REFUSED) {
      onPermissionNeeded({ permission: 'screen', status: refusedStatus() });
    }
  }

  function stopProgram() {
    program?.stop();
    program = null;
    isProducing = false;
  }

  return {
    async start(restarts: number): Promise<void> {
      if (platform !== 'darwin' && platform !== 'win32') return;
      const path = getSidecarPaths({ platform }).audioTap;
      if (!path) {
        log.info('[zozuri] [audiodetect] no audio-tap for this platform — system audio capture disabled');
        return;
      }
      if (platform === 'darwin') await askForScreens();
      // The capture may have been stopped during the wait for the list of screens. Without this
      // check, a program would start that nobody stops.
      if (isOver) {
        log.info('[zozuri] capture stopped before the audio-tap started; not spawning it');
        return;
      }
      if (program) log.info('[zozuri] [audiodetect] replacing an audio-tap that is already running');
      // Also resets `isProducing`, so the page's sound is used until the new program delivers its
      // first chunk.
      stopProgram();
      onStart();
      let chunks = 0;
      let bytes = 0;
      program = startSoundProgram({
        path,
        args: platform === 'win32' ? ['--mode', 'audio-tap'] : [],
        name: 'audio-tap',
        log,
        onEnd: handleEnd,
        onSound(chunk) {
          if (!isProducing) {
            // Set by the first chunk and not by the launch, because a program that runs but
            // delivers nothing must not silence the page's sound.
            isProducing = true;
            const why = 'disabling renderer loopback to prevent double-feed';
            log.info(`[zozuri] [audiodetect] audio-tap is producing data — ${why}`);
          }
          chunks += 1;
          bytes += chunk.length;
          if (chunks % LOG_EVERY_CHUNKS === 0) log.info(`[zozuri] [audio-tap] chunk #${chunks}, ${bytes} bytes`);
          onSound(chunk);
        },
      });
      log.info(`[zozuri] [audiodetect] audio-tap started pid=${program.pid} restarts=${restarts}`);
    },
    isProducing: () => isProducing,
    isAlive: () => program !== null,
    stop() {
      isOver = true;
      stopProgram();
    },
  };
}
