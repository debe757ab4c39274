import type { CalendarIntent } from '../calendar/calendarSlice';
import type { RailAppKey } from '../server/apiSchemas/desktop';
import { parseDriveLink } from './inAppLinks';

/**
 * What to open in the app for a link to the company's website. The user needs access to `app`, for example the
 * calendar.
 */
export type InAppLinkTarget = { app: RailAppKey } & (
  | { kind: 'panel' }
  | { kind: 'mentions' }
  | { kind: 'recording'; recordingId: number }
  | { kind: 'invitations' }
  | { kind: 'meeting'; meetingId: string }
  | { kind: 'event'; eventId: string; occurrenceId: string | null }
  | { kind: 'drive'; driveId: string; itemId: string | null }
);

const wholeApps = new Map<string, RailAppKey>([
  ['/apps/chat', 'chat'],
  ['/apps/chat/rooms', 'chat'],
  ['/apps/drive', 'drive'],
  ['/apps/calendar', 'calendar'],
  ['/apps/ai-notepad/meetings', 'ai_notepad'],
  ['/apps/recorder', 'recorder'],
  ['/people', 'people'],
  ['/apps/ask-ai/chat', 'ask_ai'],
  ['/ask_ai/messages', 'ask_ai'],
]);

/** Returns the ID at the end of a path. Null for a number that the server would never write, such as 042. */
const idBehind = (path: string, start: string): string | null =>
  path.startsWith(start) && /^[1-9]\d*$/.test(path.slice(start.length)) ? path.slice(start.length) : null;

/**
 * Returns what to open for the path of a URL without a query or hash. With a query or hash, the same path leads to
 * something else.
 */
function plainTarget(path: string): InAppLinkTarget | null {
  if (path === '/apps/chat/mentions') return { kind: 'mentions', app: 'chat' };
  const recordingId = Number(idBehind(path, '/apps/recorder/recordings/'));
  if (recordingId && Number.isSafeInteger(recordingId)) return { kind: 'recording', app: 'recorder', recordingId };
  const meetingId = idBehind(path, '/apps/ai-notepad/meetings/');
  if (meetingId) return { kind: 'meeting', app: 'ai_notepad', meetingId };
  const app = wholeApps.get(path);
  return app ? { kind: 'panel', app } : null;
}

function calendarTarget(path: string, query: URLSearchParams): InAppLinkTarget | null {
  const keys = [...new Set(query.keys())];
  if (path === '/apps/calendar' && keys.length === 1 && query.get('panel') === 'invites') {
    return { kind: 'invitations', app: 'calendar' };
  }
  const eventId = idBehind(path, '/apps/calendar/events/');
  if (!eventId || keys.some((key) => key !== 'occurrence_id')) return null;
  return { kind: 'event', app: 'calendar', eventId, occurrenceId: query.get('occurrence_id') };
}

/**
 * Returns what to open in the app for a URL. Null for chats and messages, which `openAppLinkAsync` opens, and for pages
 * that the app can't show.
 */
export function inAppLinkTarget(address: URL, { domain }: { domain: string }): InAppLinkTarget | null {
  const { host, search, hash, searchParams } = address;
  const path = address.pathname.replace(/\/$/, '');
  if (host === domain && !hash) {
    const target = (search ? null : plainTarget(path)) ?? calendarTarget(path, searchParams);
    if (target) return target;
  }
  const drive = parseDriveLink(address.href, domain);
  return drive && { kind: 'drive', app: 'drive', driveId: drive.driveId, itemId: drive.itemId ?? drive.parentId };
}

/** Returns what the calendar must show for a link. Null when the link doesn't lead to the calendar. */
export function calendarIntentOf(target: InAppLinkTarget | null): CalendarIntent | null {
  if (target?.kind === 'invitations') return { panel: 'invites' };
  if (target?.kind !== 'event') return null;
  const { eventId, occurrenceId } = target;
  return { eventId, occurrenceId };
}

/** Returns what the calendar must show for a URL. Null when the URL doesn't lead to the calendar. */
export function parseCalendarLink(url: string, domain: string): CalendarIntent | null {
  const address = URL.parse(url);
  return address && calendarIntentOf(inAppLinkTarget(address, { domain }));
}
