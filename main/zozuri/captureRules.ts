import type { CaptureProblem, CaptureState, DetectionUpdate } from '../../common/zozuri/zozuriRecords';

const SURE_CONFIDENCE = 70;
const QUIET_MS = 60_000;
/** Milliseconds. Longer than `QUIET_MS`, because the user may be waiting for others to join the call. */
const NEVER_HEARD_MS = 180_000;

/** With one of these problems, neither text nor levels arrive, so nothing shows whether somebody speaks. */
export const transcriptionProblems: readonly CaptureProblem[] = ['model-missing', 'engine-missing', 'engine-failed'];

export const isConfident = (update: DetectionUpdate): boolean => (update.confidence ?? 0) >= SURE_CONFIDENCE;

/** True when this app's own use of the microphone can't explain the update. */
export function isRealCall(update: DetectionUpdate): boolean {
  if (!isConfident(update)) return false;
  const { signals = {}, diagnostics = {} } = update;
  if (signals.rendererMicHint !== true) return true;
  if (signals.dedicatedInCall && diagnostics.callAppAudioActive === false) return true;
  if (diagnostics.dedicatedMediaRisingConfirmed) return true;
  return Boolean(diagnostics.processAudioAvailable ? diagnostics.micAppAllowlisted : diagnostics.webrtcConfirmed);
}

/** Times in milliseconds. An event that hasn't happened in this capture yet has the time of its start. */
interface SoundTimes {
  now: number;
  isListening: boolean;
  micSound: number;
  systemSound: number;
  /** When the last level of the other participants' sound arrived, even if it was silence. */
  systemLevel: number;
  wasSystemHeard: boolean;
  /** Null until a call is detected. Before that, there are no other participants to hear. */
  realCallSince: number | null;
  /** True when levels still arrive while the other participants are silent. */
  silenceIsDelivered: boolean;
}

/** Returns which sources have been silent for so long that the user should check them. */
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
