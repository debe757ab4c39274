/**
 * Translates the presence of a user between its forms. `presenceIdFromServer` turns the fields of
 * a server user into a numeric ID, `toOnlineState` turns the ID into a state, and the state leads
 * to a label and CSS classes. Colours are looked up by label instead. Unknown input doesn't throw,
 * but gives a fallback such as offline, an empty label or undefined.
 */
export type OnlineState = '0_ONLINE' | '0_ONLINE_BUSY' | '0_ONLINE_MOBILE' | '1_IDLE' | '9_OFFLINE';

export const PRESENCE_ONLINE_ID = 3;
export const PRESENCE_IDLE_ID = 6;
/**
 * Has no entry in `STATE_BY_ID`; it becomes `9_OFFLINE` through the fallback in `toOnlineState`.
 */
const PRESENCE_OFFLINE_ID = 0;

/**
 * The keys are `unknown` so that null and undefined can be looked up without a check.
 */
const STATE_BY_ID = new Map<unknown, OnlineState>([
  [PRESENCE_ONLINE_ID, '0_ONLINE'],
  [4, '0_ONLINE_BUSY'],
  [7, '0_ONLINE_MOBILE'],
  [PRESENCE_IDLE_ID, '1_IDLE'],
]);

/** `label` is the English text, and also the key of its translations. */
const LOOKS = new Map<unknown, { label: string; classes: string }>([
  ['0_ONLINE', { label: 'Online', classes: ' onlineFlag' }],
  ['0_ONLINE_BUSY', { label: 'Do Not Disturb', classes: ' onlineFlag busyFlag' }],
  ['0_ONLINE_MOBILE', { label: 'Online on Mobile', classes: ' onlineFlag mobileFlag' }],
  ['1_IDLE', { label: 'Idle', classes: ' idleFlag' }],
  ['9_OFFLINE', { label: 'Offline', classes: ' offlineFlag' }],
]);

/**
 * The keys must be in upper case, because `presenceColor` converts the label before the lookup:
 * "Idle" finds `IDLE`.
 */
const COLORS: Readonly<Record<string, string>> = {
  ONLINE: '#298C29',
  OFFLINE: '#D7D7D7',
  DONOTDISTURB: '#FC0D1B',
  'DO NOT DISTURB': '#FC0D1B',
  IDLE: '#FDB738',
  ONLINEMOBILEPRESENCE: '#0ABE51',
};

const NAMES = ['Online', 'Idle', 'Online On Mobile', 'Do Not Disturb', 'Offline'];

export const toOnlineState = (presenceId?: number | null): OnlineState => STATE_BY_ID.get(presenceId) ?? '9_OFFLINE';

export const presenceLabel = (onlineState?: string | null): string => LOOKS.get(onlineState)?.label ?? '';

export function presenceFlagClass(onlineState?: string | null, white = false): string {
  // The class strings begin with a space, so they can be appended directly. `0_ONLINE_BUSY` with
  // `white` gives "presenceFlag onlineFlag busyFlag white", and an unknown state just
  // "presenceFlag".
  return `presenceFlag${LOOKS.get(onlineState)?.classes ?? ''}${white ? ' white' : ''}`;
}

export const presenceColor = (label: string): string | undefined => COLORS[label.toUpperCase()];

export const isPresenceName = (text: string): boolean => NAMES.includes(text);

interface ServerPresence {
  presence_state?: unknown;
  online?: unknown;
  presence?: unknown;
}

/** Undefined when the server sends no presence. */
export function presenceIdFromServer(user: ServerPresence): number | undefined {
  // Any other value of `presence_state` falls through to the fields below.
  if (user.presence_state === 'idle') return PRESENCE_IDLE_ID;
  if (user.presence_state === 'online') return PRESENCE_ONLINE_ID;
  if (user.presence_state === 'offline') return PRESENCE_OFFLINE_ID;
  // Both signs of being online are tested before those of being offline, so `{ online: false,
  // presence: 'online' }` gives 3.
  if (user.online === true || user.presence === 'online') return PRESENCE_ONLINE_ID;
  if (user.online === false || user.presence === 'offline') return PRESENCE_OFFLINE_ID;
  return undefined;
}
