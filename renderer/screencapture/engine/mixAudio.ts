/*
 * Mixes the microphone and the system audio into one track for the recorder. Each source passes
 * through its own gain into a shared gate, which feeds the destination. The gate is closed at
 * first, so the recorder can already be set up with the track before `open` lets audio through.
 * Without any audio, no context is created and both functions do nothing.
 */
import { log } from '../../foundation/log/log';
import type { MediaRuntime } from './mediaRuntime';
import type { RecordingStreams } from './openRecordingStreams';
import { startMicLevelMeter } from './startMicLevelMeter';

const TAG = '[screencapture/useVideoRecorder]';

export interface AudioMix {
  /** Contains the mixed track, or nothing when there is no audio. */
  tracks: MediaStreamTrack[];
  /** Unmutes the mixed audio, which is muted at first. */
  open: () => void;
  close: () => void;
}

const hasSound = (stream?: MediaStream): stream is MediaStream => Boolean(stream?.getAudioTracks().length);

export function mixAudio(
  { microphone, systemAudio }: Pick<RecordingStreams, 'microphone' | 'systemAudio'>,
  media: MediaRuntime,
  onMicLevel?: (level: number) => void,
): AudioMix {
  const hasMicAudio = hasSound(microphone);
  const hasSystemAudio = hasSound(systemAudio);
  if (!hasMicAudio && !hasSystemAudio) return { tracks: [], open: () => {}, close: () => {} };

  const context = media.createAudioContext();
  if (context.state === 'suspended') {
    context.resume().catch((failure) => log.warn(TAG, 'the recorded audio may be silent', failure));
  }
  const destination = context.createMediaStreamDestination();
  const gate = context.createGain();
  gate.gain.value = 0;
  gate.connect(destination);
  const connect = (stream: MediaStream) => {
    const gain = context.createGain();
    gain.gain.value = 1;
    context.createMediaStreamSource(stream).connect(gain).connect(gate);
    return gain;
  };
  const voice = hasMicAudio ? connect(microphone) : null;
  if (hasSystemAudio) connect(systemAudio);

  const tracks = destination.stream.getAudioTracks();
  if (!tracks.length) {
    const { state } = context;
    log.error(TAG, 'Audio mixing produced no destination tracks', { hasMicAudio, hasSystemAudio, state });
  }
  // The meter is attached before the gate, so it measures the microphone alone, even while the mix
  // is muted.
  const stopMeter = voice && onMicLevel ? startMicLevelMeter(context, voice, onMicLevel) : () => {};
  const open = () => {
    gate.gain.value = 1;
  };
  // Ends the meter before the context that it uses. The tracks of the source streams keep running,
  // so they must be stopped separately.
  const close = () => {
    stopMeter();
    context.close().catch((failure) => log.warn(TAG, 'closing the audio context', failure));
  };
  return { tracks, open, close };
}
