import type { AgentUpdate } from '../callSignal';

const STRONG_CONFIDENCE = 60;
const LOST_CONFIDENCE = 40;
const DOWNGRADE_POINTS = 15;
const ICE_PEAK = 4;
const ICE_SHARE = 0.4;
export const ICE_LOW_POLLS = 2;

/**
 * In these apps, two consecutive updates from the agent can show that a call has ended. In other apps, this is noticed
 * only after a while without signs of a call.
 */
export const RELIABLE_CALL_APPS: ReadonlySet<string> = new Set(
  'zoom teams webex discord slack skype chrome firefox safari edge'.split(' '),
);

/** What the agent, the program that detects calls, has reported about the current call. */
export interface Evidence {
  /** True when another program was found to be in a call. The app's own use of the microphone doesn't count. */
  wasSeen: boolean;
  /** Number of consecutive updates from the agent without a sign of the call. */
  absentPolls: number;
  /** The highest number of connections that a browser has kept open for the call. Counted only on Windows. */
  icePeak: number;
  iceLowPolls: number;
}

const isInCall = ({ state }: AgentUpdate) => state === 'inCall' || state === 'likelyCall';
const isStrong = ({ confidence }: AgentUpdate) => confidence >= STRONG_CONFIDENCE;
const isStrongPossible = (update: AgentUpdate) => update.state === 'possibleCall' && isStrong(update);
export const isStillInCall = (update: AgentUpdate) => isInCall(update) || isStrongPossible(update);

/** True when another program uses the microphone, the loudspeakers or web connections as in a call. */
function isSoundInCall({ signals, diagnostics }: AgentUpdate): boolean {
  const isMicrophoneOurs = signals.rendererMicHint;
  return (
    signals.dedicatedInCall ||
    diagnostics.callAppAudioActive ||
    (!isMicrophoneOurs && (diagnostics.hardwareMicConfirmed || diagnostics.builtInMicConfirmed)) ||
    (diagnostics.webrtcActive && diagnostics.webrtcConfirmed && !diagnostics.browserCallExpired)
  );
}

/**
 * True when there are signs of a call in another program. The capture itself also uses the microphone, but this is no
 * sign of a call.
 */
export function hasExternalCallEvidence(update: AgentUpdate): boolean {
  const { dedicatedApp, dedicatedMediaRisingConfirmed, dedicatedMediaActive } = update.diagnostics;
  return isSoundInCall(update) || (dedicatedApp !== '' && (dedicatedMediaRisingConfirmed || dedicatedMediaActive));
}

export const evidenceAbsentThreshold = ({ wasSeen }: Evidence): number => (wasSeen ? 3 : 10);

export const iceThreshold = (peak: number): number => Math.ceil(peak * ICE_SHARE);
export const isIceLow = (peak: number, listeners: number): boolean =>
  peak >= ICE_PEAK && listeners < iceThreshold(peak);

export function callEndSignals(previous: AgentUpdate, current: AgentUpdate, app: string, evidence: Evidence) {
  const { signals: before } = previous;
  const { signals: now } = current;
  const lost = previous.confidence - current.confidence;
  const isBrowserInCall = isInCall(current) && isStrong(current) && now.rendererMicHint && now.mediaSessionActive;

  const dedicatedDropped = before.dedicatedInCall && !now.dedicatedInCall && !isBrowserInCall;
  const hintDropped = before.rendererMicHint && !now.rendererMicHint && !now.dedicatedInCall;
  const iceDropped = evidence.wasSeen && evidence.icePeak >= ICE_PEAK && evidence.iceLowPolls >= ICE_LOW_POLLS;
  const feedbackLoopEnded = evidence.absentPolls >= evidenceAbsentThreshold(evidence) && !isSoundInCall(current);

  const switched = current.matchedApp !== '' && current.matchedApp.toLowerCase() !== app;
  const stateDropped = isStillInCall(previous) && current.state === 'inactive';
  const confidenceDropped = isStrong(previous) && current.confidence < LOST_CONFIDENCE;
  const stateDowngraded =
    isInCall(previous) && current.state === 'possibleCall' && lost >= DOWNGRADE_POINTS && !now.mediaSessionActive;

  const strong = dedicatedDropped || hintDropped || iceDropped || feedbackLoopEnded;
  const weak = switched
    ? before.dedicatedInCall || isStrong(previous)
    : stateDropped || confidenceDropped || stateDowngraded;
  return {
    dedicatedDropped,
    hintDropped,
    iceDropped,
    feedbackLoopEnded,
    switched,
    stateDropped,
    confidenceDropped,
    stateDowngraded,
    strong,
    triggered: strong || weak,
  };
}
