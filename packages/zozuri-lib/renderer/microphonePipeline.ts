import type { CaptureSettings } from './captureSettings';
import { createMicrophoneDevices } from './microphoneDevices';
import { createMicrophoneMeter, type MicrophoneLevel } from './microphoneMeter';
import { type OpenSound, openSound, resumeAudio, stopTracks } from './openSound';

/**
 * Milliseconds to wait before the microphone is opened again. A device that was just connected or removed needs a
 * moment.
 */
const REOPEN_AFTER_MS = 300;

export interface StartMessage {
  workletModuleUrl?: unknown;
  preferredDeviceId?: unknown;
  /** Whether to report the volume of the microphone continuously. True if missing. */
  wantsLevels?: unknown;
  /** True when only the microphone must be opened, because the other participants are already being recorded. */
  micOnly?: boolean;
}

const textOrNull = (value: unknown): string | null => (typeof value === 'string' && value ? value : null);

/** Records the user's microphone and sends the audio to the host process. */
export function createMicrophonePipeline(settings: CaptureSettings) {
  const { send, log, onError } = settings;
  const devices = createMicrophoneDevices(settings);
  /**
   * Counts how often the microphone was closed. If the number changes while a microphone is being opened, this
   * microphone is closed again.
   */
  let closings = 0;
  let openingSince = -1;
  let stream: MediaStream | null = null;
  let sound: OpenSound | null = null;
  let workletUrl = settings.workletModuleUrl;
  let wantsLevels = true;
  let activeLabel = '';
  let muted = false;
  let reopening: ReturnType<typeof setTimeout> | undefined;
  let isWatchingDevices = false;

  function tellLevel(level: MicrophoneLevel & { error?: true; ended?: true }, deviceLabel = activeLabel): void {
    try {
      send(settings.levelChannel, { ...level, muted, deviceLabel });
    } catch {
      // An error while reporting the volume must not prevent the microphone from working or closing.
    }
  }

  function fail(failure: unknown): void {
    log.error('[zozuri mic] the microphone could not be opened:', failure);
    muted = false;
    tellLevel({ level: 0, silent: false, error: true }, '');
  }

  function setMuted(isMuted: boolean): void {
    if (isMuted === muted) return;
    muted = isMuted;
    log.info(`[zozuri mic] source ${muted ? 'muted' : 'unmuted'}`);
    tellLevel({ level: 0, silent: false });
  }

  function onDeviceChange(): void {
    void devices.report(activeLabel);
    reopen('devicechange');
  }

  function watchDevices(isOn: boolean): void {
    if (isOn === isWatchingDevices) return;
    isWatchingDevices = isOn;
    if (isOn) navigator.mediaDevices.addEventListener('devicechange', onDeviceChange);
    else navigator.mediaDevices.removeEventListener('devicechange', onDeviceChange);
  }

  function followTrack(track: MediaStreamTrack): void {
    track.enabled = true;
    activeLabel = track.label;
    setMuted(track.muted);
    void devices.report(activeLabel);
    const ifOpen = (react: () => void) => () => {
      if (stream?.getAudioTracks()[0] === track) react();
    };
    track.addEventListener(
      'ended',
      ifOpen(() => reopen('track ended')),
    );
    track.addEventListener(
      'mute',
      ifOpen(() => setMuted(true)),
    );
    track.addEventListener(
      'unmute',
      ifOpen(() => setMuted(false)),
    );
  }

  /**
   * Opens the microphone. Null when this fails, for example because the user doesn't allow it, or when the capture is
   * stopped in the meantime.
   */
  async function askForMicrophone(isWanted: () => boolean): Promise<MediaStream | null> {
    try {
      const audio = await devices.audioConstraint();
      if (!isWanted()) return null;
      const given = await navigator.mediaDevices.getUserMedia({ audio });
      if (isWanted()) return given;
      // The capture was stopped before the user allowed the microphone, so the microphone is closed again.
      stopTracks(given);
    } catch (failure) {
      if (!isWanted()) return null;
      fail(failure);
      onError(failure);
    }
    return null;
  }

  async function connect(given: MediaStream, track: MediaStreamTrack): Promise<void> {
    const meter = createMicrophoneMeter({
      settings,
      isMuted: () => muted,
      wantsLevels,
      sendLevel: tellLevel,
      onDead(silentChunks) {
        const contextState = opened.sound.context.state;
        const { muted: trackMuted, readyState: trackState } = track;
        send(settings.silentNotifyChannel, { silentChunks, contextState, trackMuted, trackState });
        resumeAudio(opened.sound.context, settings);
      },
    });
    const onSamples = (samples: Int16Array) => {
      meter(samples);
      if (samples.length) send(settings.audioChunkChannel, samples.buffer);
    };
    const opened = openSound({ stream: given, tag: 'mic', workletUrl, settings, onSamples });
    sound = opened.sound;
    if (await opened.ready) log.info('[zozuri mic] capture node connected — mic pipeline active');
  }

  async function start(message: StartMessage = {}): Promise<void> {
    if (stream || openingSince === closings) return;
    clearTimeout(reopening);
    reopening = undefined;
    const preferred = textOrNull(message.preferredDeviceId);
    if (preferred) devices.prefer(preferred);
    workletUrl = textOrNull(message.workletModuleUrl) ?? settings.workletModuleUrl;
    if (!navigator.mediaDevices) {
      const failure = new Error('this page has no media devices');
      log.error('[zozuri mic]', failure);
      onError(failure);
      return;
    }
    wantsLevels = message.wantsLevels !== false;
    watchDevices(true);
    const startedAt = closings;
    openingSince = startedAt;
    try {
      const given = await askForMicrophone(() => closings === startedAt);
      if (!given) return;
      stream = given;
      const [track] = given.getAudioTracks();
      if (!track) {
        fail(new Error('the microphone has no sound'));
        return;
      }
      followTrack(track);
      await connect(given, track);
    } finally {
      if (openingSince === startedAt) openingSince = -1;
    }
  }

  function close(): void {
    closings += 1;
    clearTimeout(reopening);
    reopening = undefined;
    muted = false;
    tellLevel({ level: 0, silent: false, ended: true });
    sound?.close();
    stopTracks(stream);
    sound = null;
    stream = null;
  }

  function reopen(reason: 'devicechange' | 'track ended' | 'device selected'): void {
    // Without a microphone, a new device is tried too, because the user may have connected the missing one.
    const isBeingOpened = !stream && openingSince === closings;
    if (reopening !== undefined || (isBeingOpened && reason !== 'device selected')) return;
    log.info(`[zozuri mic] re-acquiring microphone (${reason})`);
    try {
      close();
    } catch (failure) {
      log.error('[zozuri mic] teardown before re-acquire failed:', failure);
    }
    reopening = setTimeout(() => {
      start({ workletModuleUrl: workletUrl, wantsLevels, micOnly: true }).catch((failure) => {
        log.error('[zozuri mic] re-acquire failed:', failure);
        onError(failure);
      });
    }, REOPEN_AFTER_MS);
  }

  return {
    start,
    isOpen: () => stream !== null,
    report: () => devices.report(activeLabel),
    choose(deviceId: unknown): void {
      if (devices.choose(textOrNull(deviceId))) reopen('device selected');
    },
    /** Closes the microphone. It doesn't open again when devices change. */
    stop(): void {
      watchDevices(false);
      close();
    },
  };
}
