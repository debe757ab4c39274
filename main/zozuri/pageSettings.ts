import { collapseSpaces } from '../../common/collapseSpaces';
import { cutText } from '../../common/cutText';
import { isRecord } from '../../common/isRecord';
import type { MeetingContext, TranscriptionEngineSetting } from '../../common/zozuri/zozuriRecords';

/** Path of the relay that transcribes audio on the tenant's server. An address with another path is rejected. */
const RELAY_PATH = '/api/v1/ai_notepad/transcription/stream';

const MOST_HINTS = 24;
const SHORTEST_TERM = 2;
const LONGEST_TERM = 60;

const textOrNull = (value: unknown, most: number): string | null =>
  typeof value === 'string' ? cutText(value, most) : null;

export function cleanTermList(list: unknown, limit: number): string[] {
  if (!Array.isArray(list)) return [];
  return list
    .filter((term) => typeof term === 'string')
    .map(collapseSpaces)
    .filter(({ length }) => length >= SHORTEST_TERM && length <= LONGEST_TERM)
    .slice(0, limit);
}

export const readAutoCaptureMode = (mode: unknown): 'off' | 'prompt' | 'auto' =>
  mode === 'off' || mode === 'auto' ? mode : 'prompt';

export const readLanguage = (language: unknown): string =>
  typeof language === 'string' && /^[a-z]{2,3}$/.test(language) ? language : 'en';

function readRelay(relay: unknown): TranscriptionEngineSetting['relay'] {
  const { url, protocol } = isRecord(relay) ? relay : {};
  const address = typeof url === 'string' ? URL.parse(url) : null;
  if (address?.protocol !== 'wss:' || address.pathname !== RELAY_PATH || address.search) return null;
  return { url: `wss://${address.host}${RELAY_PATH}`, protocol: Number.isInteger(protocol) ? Number(protocol) : 1 };
}

/**
 * Returns the transcription engine that the page has chosen. If the address of the transcription server is invalid or
 * not encrypted, the audio is transcribed on this computer.
 */
export function readTranscriptionEngine(value: unknown): TranscriptionEngineSetting | null {
  if (!isRecord(value)) return null;
  const reason = textOrNull(value.reason, 60);
  if (value.engine !== 'cloud')
    return { engine: 'on_device', provider: textOrNull(value.provider, 40), relay: null, reason };
  const relay = readRelay(value.relay);
  if (!relay) return { engine: 'on_device', provider: null, relay, reason: reason ?? 'relay_invalid' };
  return { engine: 'cloud', provider: textOrNull(value.provider, 40), relay, reason };
}

/** Reads the calendar event that the page has sent for a meeting. Null when the event has no title. */
export function readMeetingContext(value: unknown): MeetingContext | null {
  if (!isRecord(value) || typeof value.title !== 'string') return null;
  const title = cutText(value.title.trim(), 200);
  if (!title) return null;
  return {
    title,
    calendarEventId: textOrNull(value.calendarEventId, 512),
    calendarProvider: textOrNull(value.calendarProvider, 64),
    startsAt: typeof value.startsAt === 'string' ? value.startsAt : null,
    transcriptionHints: cleanTermList(value.transcriptionHints, MOST_HINTS),
  };
}
