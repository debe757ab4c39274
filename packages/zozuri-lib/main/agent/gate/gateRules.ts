import type { AgentUpdate } from '../callSignal';

/**
 * Confidence at which a call is offered (`OPEN_CONFIDENCE`), counts as running (`HIGH_CONFIDENCE`) or counts as ended
 * (`LOW_CONFIDENCE`).
 */
export const OPEN_CONFIDENCE = 70;
export const HIGH_CONFIDENCE = 60;
export const LOW_CONFIDENCE = 40;

export const isAudioActive = ({ signals }: AgentUpdate): boolean =>
  signals.micActive || signals.outputSessionActive || signals.mediaSessionActive;

/**
 * Returns why an update certainly shows a call, even if the agent has never seen the computer idle. Null if it isn't
 * certain.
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

/** True when the agent has only counted network connections. An app that is open without a call looks the same. */
export const isSocketCountOnly = ({ signals, diagnostics }: AgentUpdate): boolean =>
  diagnostics.tier === '2e-dedicated+mediaRising' &&
  !signals.micActive &&
  !signals.outputSessionActive &&
  !signals.dedicatedInCall &&
  !diagnostics.builtInMicRunning &&
  !diagnostics.callAppAudioActive;

/** Returns the sign of a new call while the gate still waits for the end of the last one. Null without a sign. */
export function newCallEdge(previous: AgentUpdate, current: AgentUpdate, wasDismissed: boolean): string | null {
  if (!previous.signals.dedicatedInCall && current.signals.dedicatedInCall) return 'dedicatedInCall rising';
  if (!previous.signals.rendererMicHint && current.signals.rendererMicHint) return 'rendererMicHint rising';
  const { browserICEListeners: iceBefore, browserMediaTotal: mediaBefore } = previous.diagnostics;
  const { browserICEListeners: ice, browserMediaTotal: media, webrtcActive } = current.diagnostics;
  if (wasDismissed || !webrtcActive || (ice <= iceBefore && media <= mediaBefore)) return null;
  return `browser WebRTC rising (ICE ${iceBefore}→${ice}, media ${mediaBefore}→${media})`;
}

/** An update is logged only when this key has changed. */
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
