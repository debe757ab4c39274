import type { AgentUpdate } from '../callSignal';

const STRONG_CONFIDENCE = 60;
const LOST_CONFIDENCE = 40;
const DOWNGRADE_POINTS = 15;
const ICE_PEAK = 4;
const ICE_SHARE = 0.4;
export const ICE_LOW_POLLS = 2;

/** Applications whose calls are judged by comparing one update with the next. */
export const JUDGED_APPS: ReadonlySet<string> = new Set(
  'zoom teams webex discord slack skype chrome firefox safari edge'.split(' '),
);

/** What the updates of a capture have shown so far. */
export interface Evidence {
  /** The call was seen at least once by something else than our own listening. */
  wasSeen: boolean;
  /** Updates in a row in which the call wasn't seen. */
  absentPolls: number;
  /** Counted on Windows alone: the connections a browser's call keeps open. */
  icePeak: number;
  iceLowPolls: number;
}

const isInCall = ({ state }: AgentUpdate) => state === 'inCall' || state === 'likelyCall';
const isStrong = ({ confidence }: AgentUpdate) => confidence >= STRONG_CONFIDENCE;
const isStrongPossible = (update: AgentUpdate) => update.state === 'possibleCall' && isStrong(update);
export const isStillInCall = (update: AgentUpdate) => isInCall(update) || isStrongPossible(update);

/** Somebody else than this application uses the sound as a call does. */
function isSoundInCall({ signals, diagnostics }: AgentUpdate): boolean {
  const isMicrophoneOurs = signals.rendererMicHint;
  return (
    signals.dedicatedInCall ||
    diagnostics.callAppAudioActive ||
    (!isMicrophoneOurs && (diagnostics.hardwareMicConfirmed || diagnostics.builtInMicConfirmed)) ||
    (diagnostics.webrtcActive && diagnostics.webrtcConfirmed && !diagnostics.browserCallExpired)
  );
}

/** Whether a call goes on apart from our own capture, which keeps the microphone busy too. */
export function hasExternalCallEvidence(update: AgentUpdate): boolean {
  const { dedicatedApp, dedicatedMediaRisingConfirmed, dedicatedMediaActive } = update.diagnostics;
  return isSoundInCall(update) || (dedicatedApp !== '' && (dedicatedMediaRisingConfirmed || dedicatedMediaActive));
}

export const evidenceAbsentThreshold = ({ wasSeen }: Evidence): number => (wasSeen ? 3 : 10);

export const iceThreshold = (peak: number): number => Math.ceil(peak * ICE_SHARE);
export const isIceLow = (peak: number, listeners: number): boolean =>
  peak >= ICE_PEAK && listeners < iceThreshold(peak);

/** What speaks for the end of the call between two updates. */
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
    ...{ dedicatedDropped, hintDropped, iceDropped, feedbackLoopEnded },
    ...{ switched, stateDropped, confidenceDropped, stateDowngraded },
    strong,
    triggered: strong || weak,
  };
}
