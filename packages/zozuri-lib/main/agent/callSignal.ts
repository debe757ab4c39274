/*
 * Turns untyped messages from the agent into complete records, so that other code can read the
 * fields without checking them. Two tables pair each field name with the function that reads it,
 * and they define both the reading at runtime and the type of the result. No message is rejected:
 * whatever is missing or has the wrong type is replaced by a default.
 */
import { clamp } from '../../../../common/clamp';
import { isPlainObject } from '../../../../common/isRecord';
import { textOrEmpty } from '../../../../common/textOrEmpty';
import type { AgentHealth, DetectionUpdate } from '../../../../common/zozuri/zozuriRecords';

export const CALL_SIGNAL_STATES = {
  INACTIVE: 'inactive',
  POSSIBLE_CALL: 'possibleCall',
  LIKELY_CALL: 'likelyCall',
  IN_CALL: 'inCall',
} as const;

export const CALL_SIGNAL_HEALTH = {
  STARTING: 'starting',
  RUNNING: 'running',
  DEGRADED: 'degraded',
  STOPPED: 'stopped',
} as const;

const MOST_REASON_CHARACTERS = 200;

type Field = (value: unknown) => unknown;
const flag = (value: unknown) => value === true;
const numberOr = (otherwise: number) => (value: unknown) =>
  typeof value === 'number' && Number.isFinite(value) ? value : otherwise;
const texts = (value: unknown) =>
  Array.isArray(value) ? value.filter((each): each is string => typeof each === 'string' && each !== '') : [];

const signalFields = {
  micActive: flag,
  rendererMicHint: flag,
  outputSessionActive: flag,
  mediaSessionActive: flag,
  dedicatedInCall: flag,
};

/**
 * A missing `dedicatedMediaBaseline` becomes -1, so it stays distinct from a baseline of 0.
 */
const diagnosticFields = {
  tier: textOrEmpty,
  dedicatedApp: textOrEmpty,
  browserApp: textOrEmpty,
  micConfirmed: flag,
  hardwareMicConfirmed: flag,
  builtInMicRunning: flag,
  bluetoothHFP: flag,
  callAppAudioActive: flag,
  recorderRunning: flag,
  webrtcActive: flag,
  webrtcPolls: numberOr(0),
  webrtcConfirmed: flag,
  builtInMicConfirmed: flag,
  dedicatedMediaActive: flag,
  dedicatedMediaTotal: numberOr(0),
  dedicatedMediaBaseline: numberOr(-1),
  dedicatedMediaRising: flag,
  dedicatedMediaRisingConfirmed: flag,
  browserICEListeners: numberOr(0),
  browserMediaTotal: numberOr(0),
  browserCallExpired: flag,
  rendererMicHint: flag,
  processAudioAvailable: flag,
  micAppAllowlisted: flag,
  micInputApps: texts,
  otherRecorderPresent: flag,
  otherRecorderNames: texts,
  otherRecorderApps: texts,
};

/**
 * Derives the field types from the table, so a field added there appears in `AgentUpdate` too.
 */
type Read<Fields extends Record<string, Field>> = { [Name in keyof Fields]: ReturnType<Fields[Name]> };

/** A complete update from the agent, the program that detects calls. */
export interface AgentUpdate extends DetectionUpdate {
  matchedApp: string;
  version: string;
  signals: Read<typeof signalFields>;
  diagnostics: Read<typeof diagnosticFields>;
  source: 'os' | 'fused_os';
}

const recordOf = (value: unknown) => (isPlainObject(value) ? value : {});

/**
 * Goes through the table, not the message: names that the table lacks are left out, and a value
 * that is no plain object gives all defaults.
 */
function readFields<Fields extends Record<string, Field>>(fields: Fields, value: unknown): Read<Fields> {
  const given = recordOf(value);
  return Object.fromEntries(Object.entries(fields).map(([name, read]) => [name, read(given[name])])) as Read<Fields>;
}

const isOneOf = <Value>(values: Record<string, Value>, value: unknown): value is Value =>
  Object.values(values).some((each) => each === value);

/** Returns a complete update from the agent's message. Missing or invalid fields get their defaults. */
export function normalizeAgentUpdate(payload?: unknown): AgentUpdate {
  const { state, confidence, matchedApp, version, signals, diagnostics, source } = recordOf(payload);
  // An unknown state counts as no call. Confidence is rounded and then limited, so 59.6 becomes 60
  // and 150 becomes 100, while the text '80' becomes 0. `ts` is the time of reading, and a `ts` in
  // the message is ignored.
  return {
    state: isOneOf(CALL_SIGNAL_STATES, state) ? state : CALL_SIGNAL_STATES.INACTIVE,
    confidence: clamp(Math.round(numberOr(0)(confidence)), 0, 100),
    matchedApp: textOrEmpty(matchedApp),
    version: textOrEmpty(version),
    signals: readFields(signalFields, signals),
    diagnostics: readFields(diagnosticFields, diagnostics),
    source: source === 'fused_os' ? source : 'os',
    ts: Date.now(),
  };
}

export function normalizeHealthEvent(payload?: unknown): AgentHealth {
  const { status, reason } = recordOf(payload);
  // An unknown status counts as degraded. A reason of only spaces becomes empty; any other is cut
  // to 200 characters, but not trimmed.
  return {
    status: isOneOf(CALL_SIGNAL_HEALTH, status) ? status : CALL_SIGNAL_HEALTH.DEGRADED,
    reason: textOrEmpty(reason).trim() ? textOrEmpty(reason).slice(0, MOST_REASON_CHARACTERS) : '',
    ts: Date.now(),
  };
}
