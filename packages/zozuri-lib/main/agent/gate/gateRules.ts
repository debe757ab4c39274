import type { AgentUpdate } from '../callSignal';

/** Confidence from which on a call is offered, is taken for one that goes on, and up to which it is taken for over. */
export const OPEN_CONFIDENCE = 70;
export const HIGH_CONFIDENCE = 60;
export const LOW_CONFIDENCE = 40;

export const isAudioActive = ({ signals }: AgentUpdate): boolean =>
  signals.micActive || signals.outputSessionActive || signals.mediaSessionActive;

/** Why an update is a call beyond doubt, even from an agent that has never seen the machine idle. */
export function evidentCall({ state, confidence, matchedApp, signals, diagnostics }: AgentUpdate): string | null {
  if (state === 'inCall' && signals.dedicatedInCall) return 'unambiguous dedicated in-call';
  if (confidence < OPEN_CONFIDENCE) return null;
  if (signals.mediaSessionActive && matchedApp)
    return `dedicated media call: app=${matchedApp} confidence=${confidence}`;
  const { browserApp, webrtcConfirmed } = diagnostics;
  if (!webrtcConfirmed || !browserApp) return null;
  return `unambiguous browser in-call: browser=${browserApp} webrtcConfirmed=true confidence=${confidence}`;
}

/** The agent has only counted connections: an application that is open looks so too. */
export const isSocketCountOnly = ({ signals, diagnostics }: AgentUpdate): boolean =>
  diagnostics.tier === '2e-dedicated+mediaRising' &&
  !signals.micActive &&
  !signals.outputSessionActive &&
  !signals.dedicatedInCall &&
  !diagnostics.builtInMicRunning &&
  !diagnostics.callAppAudioActive;

/** What shows that another call begins while the gate still waits for the end of the last. */
export function newCallEdge(previous: AgentUpdate, current: AgentUpdate, wasDismissed: boolean): string | null {
  if (!previous.signals.dedicatedInCall && current.signals.dedicatedInCall) return 'dedicatedInCall rising';
  if (!previous.signals.rendererMicHint && current.signals.rendererMicHint) return 'rendererMicHint rising';
  const { browserICEListeners: iceBefore, browserMediaTotal: mediaBefore } = previous.diagnostics;
  const { browserICEListeners: ice, browserMediaTotal: media, webrtcActive } = current.diagnostics;
  if (wasDismissed || !webrtcActive || (ice <= iceBefore && media <= mediaBefore)) return null;
  return `browser WebRTC rising (ICE ${iceBefore}→${ice}, media ${mediaBefore}→${media})`;
}

/** Changes when an update is worth a line in the log. */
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
