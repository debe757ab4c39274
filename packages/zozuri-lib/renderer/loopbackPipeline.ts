/*
 * Opens the computer's sound through a screen-sharing request, discards the picture and sends the
 * audio to the host as 16-bit samples. A failed attempt is repeated and a stream that ends is
 * replaced, both through one shared timer. A stop raises a counter, so that an opening begun
 * before it can tell that it is outdated.
 */
import { zozuriChannels } from '../../../common/zozuri/zozuriChannels';
import type { CaptureSettings } from './captureSettings';
import { type OpenSound, openSound, stopTracks } from './openSound';

const RETRY_AFTER_MS = 3000;
const ATTEMPTS = 2;
const REOPEN_AFTER_MS = 300;

/** Records the sound that this computer plays, because it contains the voices of the other participants. */
export function createLoopbackPipeline(settings: CaptureSettings) {
  const { invoke, log, send } = settings;
  let closings = 0;
  // Value of `closings` when the current opening began, or -1 if there is none. If a stop raises
  // `closings` from 0 to 1 during an opening, a new start may proceed at once, and the older one
  // discards its stream.
  let openingSince = -1;
  let stream: MediaStream | null = null;
  let sound: OpenSound | null = null;
  let retry: ReturnType<typeof setTimeout> | undefined;

  /** Requests the sound that the computer plays. The host process allows this only for the duration of the request. */
  async function askForSound(ask: NonNullable<typeof invoke>): Promise<MediaStream> {
    await ask(zozuriChannels.enableLoopbackAudio);
    try {
      return await navigator.mediaDevices.getDisplayMedia({ video: true, audio: true });
    } finally {
      await ask(zozuriChannels.disableLoopbackAudio);
    }
  }

  async function open(ask: NonNullable<typeof invoke>, isWanted: () => boolean, workletUrl: string | null) {
    const given = await askForSound(ask);
    for (const track of given.getVideoTracks()) {
      // Stopped before its removal, because `stopTracks` no longer reaches a removed track.
      track.stop();
      given.removeTrack(track);
    }
    if (!isWanted()) {
      stopTracks(given);
      return;
    }
    stream = given;
    // The stream can end, for example when the user switches to headphones. Then a new one is requested.
    given.getAudioTracks()[0]?.addEventListener('ended', () => {
      if (stream !== given) return;
      log.info('[zozuri] the system audio has ended — asking for it anew');
      release();
      retry = setTimeout(() => void start(workletUrl), REOPEN_AFTER_MS);
    });
    const opened = openSound({
      stream: given,
      tag: 'sys',
      workletUrl,
      settings,
      onSamples: (samples) => {
        if (samples.length) send(settings.systemAudioChunkChannel, samples.buffer);
      },
      silentEnd: (context) => context.createMediaStreamDestination(),
    });
    // Stored before waiting for `ready`, so that `release` can close it while the worklet is still
    // loading.
    sound = opened.sound;
    if (await opened.ready) log.info('[zozuri] system audio capture started via loopback');
  }

  function release(): void {
    sound?.close();
    stopTracks(stream);
    sound = null;
    stream = null;
  }

  async function start(workletUrl: string | null, attempt = 1): Promise<void> {
    if (stream || !invoke || openingSince === closings) return;
    clearTimeout(retry);
    const startedAt = closings;
    const isWanted = () => closings === startedAt;
    openingSince = startedAt;
    try {
      await open(invoke, isWanted, workletUrl);
    } catch (failure) {
      log.error('[zozuri] system audio capture failed:', (failure as Error)?.message ?? failure);
      // After a stop, `stream` may already belong to a newer start, which must not be released
      // here.
      if (!isWanted()) return;
      release();
      // Attempt 1 is repeated after 3000 ms as attempt 2. If that fails too, nothing more is
      // scheduled.
      if (attempt < ATTEMPTS) retry = setTimeout(() => void start(workletUrl, attempt + 1), RETRY_AFTER_MS);
    } finally {
      if (openingSince === startedAt) openingSince = -1;
    }
  }

  return {
    start,
    stop(): void {
      closings += 1;
      clearTimeout(retry);
      release();
    },
  };
}
