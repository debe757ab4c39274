import type { CaptureProblem, CaptureState, DetectionUpdate } from '../../common/zozuri/zozuriRecords';

const SURE_CONFIDENCE = 70;
const QUIET_MS = 60_000;
/**
 * Milliseconds without any sound from other participants until the user is warned. Longer than `QUIET_MS`, because the
 * others may not have joined the call yet.
 */
const NEVER_HEARD_MS = 180_000;

/**
 * While one of these problems exists, nothing can be transcribed. Missing text then doesn't mean that nobody speaks.
 */
export const transcriptionProblems: readonly CaptureProblem[] = ['model-missing', 'engine-missing', 'engine-failed'];

export const isConfident = (update: DetectionUpdate): boolean => (update.confidence ?? 0) >= SURE_CONFIDENCE;

/**
 * Returns true when the update shows a call. While this app itself uses the microphone, there must be other signs of a
 * call.
 */
export function isRealCall(update: DetectionUpdate): boolean {
  if (!isConfident(update)) return false;
  const { signals = {}, diagnostics = {} } = update;
  if (signals.rendererMicHint !== true) return true;
  if (signals.dedicatedInCall && diagnostics.callAppAudioActive === false) return true;
  if (diagnostics.dedicatedMediaRisingConfirmed) return true;
  return Boolean(diagnostics.processAudioAvailable ? diagnostics.micAppAllowlisted : diagnostics.webrtcConfirmed);
}

/**
 * Times in milliseconds. When the capture starts or resumes, `micSound`, `systemSound` and `systemLevel` are set to the
 * current time, because earlier silence doesn't count.
 */
interface SoundTimes {
  now: number;
  isListening: boolean;
  micSound: number;
  systemSound: number;
  /** Time at which the sound level of the other participants was last reported, even if they were silent. */
  systemLevel: number;
  wasSystemHeard: boolean;
  /**
   * Time at which a call was detected. Null before that, and the user isn't warned yet if no other participants can be
   * heard.
   */
  realCallSince: number | null;
  /**
   * True on macOS, where sound levels also arrive during silence. Missing levels then mean that the recording of the
   * sound has failed.
   */
  silenceIsDelivered: boolean;
}

/** Returns whether the microphone or the computer's sound has been silent for so long that the user should check it. */
export function silentSources(times: SoundTimes): CaptureState['silent'] {
  const { now, isListening, realCallSince } = times;
  if (!isListening) return { mic: false, system: false };
  return {
    mic: now - times.micSound >= QUIET_MS,
    system: realCallSince !== null && isSystemSilent(times, realCallSince),
  };
}

function isSystemSilent(times: SoundTimes, realCallSince: number): boolean {
  const { now, systemSound, systemLevel, wasSystemHeard, silenceIsDelivered } = times;
  const hasStopped = now - Math.max(realCallSince, systemLevel) >= QUIET_MS;
  if (wasSystemHeard) return silenceIsDelivered && hasStopped;
  return hasStopped || now - Math.max(realCallSince, systemSound) >= NEVER_HEARD_MS;
}
