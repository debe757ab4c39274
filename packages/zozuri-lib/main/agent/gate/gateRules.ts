import type { AgentUpdate } from '../callSignal';

/**
 * The program that detects calls reports its certainty in percent. From `OPEN_CONFIDENCE` on, the app offers to record
 * a call. From `HIGH_CONFIDENCE` on, a call counts as running. After several updates with `LOW_CONFIDENCE` or less, it
 * counts as ended.
 */
export const OPEN_CONFIDENCE = 70;
export const HIGH_CONFIDENCE = 60;
export const LOW_CONFIDENCE = 40;

export const isAudioActive = ({ signals }: AgentUpdate): boolean =>
  signals.micActive || signals.outputSessionActive || signals.mediaSessionActive;

/**
 * Returns the proof that a call is running, as text for the log. Null when there are only weaker signs, which can have
 * another cause.
 */
export function findCallEvidence({ state, confidence, matchedApp, signals, diagnostics }: AgentUpdate): string | null {
  if (state === 'inCall' && signals.dedicatedInCall) return 'unambiguous dedicated in-call';
  if (confidence < OPEN_CONFIDENCE) return null;
  if (signals.mediaSessionActive && matchedApp)
    return `dedicated media call: app=${matchedApp} confidence=${confidence}`;
  const { browserApp, webrtcConfirmed } = diagnostics;
  if (!webrtcConfirmed || !browserApp) return null;
  return `unambiguous browser in-call: browser=${browserApp} webrtcConfirmed=true confidence=${confidence}`;
}

/**
 * True when the only sign of a call is the number of a call app's network connections. This number can also rise
 * without a call.
 */
export const isSocketCountOnly = ({ signals, diagnostics }: AgentUpdate): boolean =>
  diagnostics.tier === '2e-dedicated+mediaRising' &&
  !signals.micActive &&
  !signals.outputSessionActive &&
  !signals.dedicatedInCall &&
  !diagnostics.builtInMicRunning &&
  !diagnostics.callAppAudioActive;

/**
 * Returns the sign that a new call has begun, as text for the log. Needed when the end of the last call wasn't
 * detected. Null without such a sign.
 */
export function newCallEdge(previous: AgentUpdate, current: AgentUpdate, wasDismissed: boolean): string | null {
  if (!previous.signals.dedicatedInCall && current.signals.dedicatedInCall) return 'dedicatedInCall rising';
  if (!previous.signals.rendererMicHint && current.signals.rendererMicHint) return 'rendererMicHint rising';
  const { browserICEListeners: iceBefore, browserMediaTotal: mediaBefore } = previous.diagnostics;
  const { browserICEListeners: ice, browserMediaTotal: media, webrtcActive } = current.diagnostics;
  if (wasDismissed || !webrtcActive || (ice <= iceBefore && media <= mediaBefore)) return null;
  return `browser WebRTC rising (ICE ${iceBefore}→${ice}, media ${mediaBefore}→${media})`;
}

/**
 * Returns a summary of an update from the agent, which detects calls. If the summary hasn't changed, the update is
 * logged only for debugging.
 */
export function summarizeAgentUpdate({ state, confidence, matchedApp, signals }: AgentUpdate): string {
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
