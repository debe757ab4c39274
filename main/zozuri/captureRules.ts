import type { CaptureProblem, CaptureState, DetectionUpdate } from '../../common/zozuri/zozuriRecords';

const SURE_CONFIDENCE = 70;
const QUIET_MS = 60_000;
/** People may wait for others in a call that nobody else has joined yet. */
const NEVER_HEARD_MS = 180_000;

/** With one of these neither lines nor levels come, which says nothing about who speaks. */
export const transcriptionProblems: readonly CaptureProblem[] = ['model-missing', 'engine-missing', 'engine-failed'];

export const isConfident = (update: DetectionUpdate): boolean => (update.confidence ?? 0) >= SURE_CONFIDENCE;

/** Whether an update shows more than the client's own use of the microphone. */
export function isRealCall(update: DetectionUpdate): boolean {
  if (!isConfident(update)) return false;
  const { signals = {}, diagnostics = {} } = update;
  if (signals.rendererMicHint !== true) return true;
  if (signals.dedicatedInCall && diagnostics.callAppAudioActive === false) return true;
  if (diagnostics.dedicatedMediaRisingConfirmed) return true;
  return Boolean(diagnostics.processAudioAvailable ? diagnostics.micAppAllowlisted : diagnostics.webrtcConfirmed);
}

/** Times are those of the clock; what hasn't happened in this capture yet has the time of its start. */
interface SoundTimes {
  now: number;
  isListening: boolean;
  micSound: number;
  systemSound: number;
  /** The last level of the others' sound, silence included. */
  systemLevel: number;
  wasSystemHeard: boolean;
  /** Null until a call was seen: before it there are no others to hear. */
  realCallSince: number | null;
  /** The others' sound keeps coming while they are quiet. */
  silenceIsDelivered: boolean;
}

/** The sources that have been silent for so long that the person should look at them. */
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
