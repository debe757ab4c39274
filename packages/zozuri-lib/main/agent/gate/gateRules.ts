import type { AgentUpdate } from '../callSignal';

/**
 * The agent, the program that detects calls, reports how certain it is that a call is running, from 0 to 100. From
 * `OPEN_CONFIDENCE`, the call is offered. From `HIGH_CONFIDENCE`, it counts as running. Up to `LOW_CONFIDENCE`, it
 * counts as ended.
 */
export const OPEN_CONFIDENCE = 70;
export const HIGH_CONFIDENCE = 60;
export const LOW_CONFIDENCE = 40;

export const isAudioActive = ({ signals }: AgentUpdate): boolean =>
  signals.micActive || signals.outputSessionActive || signals.mediaSessionActive;

/**
 * Returns the reason why a call is certainly running. Null if this isn't certain. A certain call is offered even if the
 * agent hasn't seen the computer without a call since its start. Any other call isn't.
 */
export function evidentCall({ state, confidence, matchedApp, signals, diagnostics }: AgentUpdate): string | null {
  if (state === 'inCall' && signals.dedicatedInCall) return 'unambiguous dedicated in-call';
  if (confidence < OPEN_CONFIDENCE) return null;
  if (signals.mediaSessionActive && matchedApp)
    return `dedicated media call: app=${matchedApp} confidence=${confidence}`;
  const { browserApp, webrtcConfirmed } = diagnostics;
  if (!webrtcConfirmed || !browserApp) return null;
  return `unambiguous browser in-call: browser=${browserApp} webrtcConfirmed=true confidence=${confidence}`;
}

/**
 * True when the agent has only counted the network connections of an app. An open app without a call looks the same.
 */
export const isSocketCountOnly = ({ signals, diagnostics }: AgentUpdate): boolean =>
  diagnostics.tier === '2e-dedicated+mediaRising' &&
  !signals.micActive &&
  !signals.outputSessionActive &&
  !signals.dedicatedInCall &&
  !diagnostics.builtInMicRunning &&
  !diagnostics.callAppAudioActive;

/**
 * Returns a text that describes the sign of a new call. Used when the end of the last call wasn't detected. Null if
 * there is no such sign.
 */
export function newCallEdge(previous: AgentUpdate, current: AgentUpdate, wasDismissed: boolean): string | null {
  if (!previous.signals.dedicatedInCall && current.signals.dedicatedInCall) return 'dedicatedInCall rising';
  if (!previous.signals.rendererMicHint && current.signals.rendererMicHint) return 'rendererMicHint rising';
  const { browserICEListeners: iceBefore, browserMediaTotal: mediaBefore } = previous.diagnostics;
  const { browserICEListeners: ice, browserMediaTotal: media, webrtcActive } = current.diagnostics;
  if (wasDismissed || !webrtcActive || (ice <= iceBefore && media <= mediaBefore)) return null;
  return `browser WebRTC rising (ICE ${iceBefore}→${ice}, media ${mediaBefore}→${media})`;
}

/** Summary of an update for the log. An update is logged only if its summary differs from the last one. */
export function changeKey({ state, confidence, matchedApp, signals }: AgentUpdate): string {
  const band = confidence <= LOW_CONFIDENCE ? 'low' : confidence >= HIGH_CONFIDENCE ? 'high' : 'mid';
  const { micActive, mediaSessionActive, dedicatedInCall } = signals;
  return [state, band, matchedApp, micActive, mediaSessionActive, dedicatedInCall].join('|');
}

export function lowConfidenceDetails({ diagnostics, version }: AgentUpdate): string {
  const details = {
    tier: diagnostics.tier || '-',
    dedicatedApp: diagnostics.dedicatedApp || '-',
    browserApp: diagnostics.browserApp || '-',
    recorderRunning: diagnostics.recorderRunning,
    dedicatedMediaTotal: diagnostics.dedicatedMediaTotal,
    dedicatedMediaActive: diagnostics.dedicatedMediaActive,
    browserICE: diagnostics.browserICEListeners,
    browserMedia: diagnostics.browserMediaTotal,
    webrtcPolls: diagnostics.webrtcPolls,
    builtInMic: diagnostics.builtInMicRunning,
    builtInMicConfirmed: diagnostics.builtInMicConfirmed,
    btHFP: diagnostics.bluetoothHFP,
    callAppAudio: diagnostics.callAppAudioActive,
    hardwareMic: diagnostics.hardwareMicConfirmed,
    browserCallExpired: diagnostics.browserCallExpired,
    rendererMicHint: diagnostics.rendererMicHint,
    agentVersion: version || '?',
  };
  return Object.entries(details)
    .map(([name, value]) => `${name}=${value}`)
    .join(' ');
}
