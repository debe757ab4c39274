import { recordingIdFromUrl } from '../../links/inAppLinks';

export interface RecordingMessage {
  recordingId: number;
  /** The link to the recording. Empty when the message has only the recording's ID. */
  url: string;
  title: string | null;
  durationLabel: string | null;
  note: string;
  /**
   * True when the app has written the whole text for a shared recording, apart from the sender's comment. The card then
   * replaces this text.
   */
  isComposed: boolean;
}

const URL_IN_TEXT_PATTERN = /https?:\/\/[^\s<>()[\]"'`]+/gi;
const RECORDING_CARD_PREFIX = /^(?:🎬|🖼)\uFE0F?/u;
const DURATION_PATTERN = /\b\d{1,2}:\d{2}(?::\d{2})?\b/;

function findRecordingLink(line: string, domain: string): { url: string; recordingId: number } | null {
  for (const [address] of line.matchAll(URL_IN_TEXT_PATTERN)) {
    const url = address.replace(/(?<![).,;:!?])[).,;:!?]+$/, '');
    const recordingId = recordingIdFromUrl(url, domain);
    if (recordingId !== null) return { url, recordingId };
  }
  return null;
}

/** Returns the recording that a message shares. Null when there is none. */
export function parseRecordingMessage(text: string, domain: string, givenId?: number): RecordingMessage | null {
  const knownId = Number.isSafeInteger(givenId) && (givenId as number) > 0 ? givenId : undefined;
  if (knownId === undefined && !text.includes('/apps/recorder/recordings/')) return null;
  const lines = text.replace(/\r\n?/g, '\n').split('\n');
  const place = lines.findLastIndex((line) => findRecordingLink(line, domain) !== null);
  const link = place < 0 ? null : findRecordingLink(lines[place] as string, domain);
  const recordingId = knownId ?? link?.recordingId;
  if (recordingId === undefined) return null;

  const [first = '', second = ''] = lines;
  const heading = first.trim();
  const isLast = lines.slice(place + 1).every((line) => !line.trim());
  const isComposed = place > 0 && isLast && RECORDING_CARD_PREFIX.test(heading) && lines[place]?.trim() === link?.url;
  const url = link?.url ?? '';
  if (!isComposed) return { recordingId, url, title: null, durationLabel: null, note: '', isComposed };
  return {
    recordingId,
    url,
    title: heading.replace(RECORDING_CARD_PREFIX, '').trim() || null,
    durationLabel: DURATION_PATTERN.exec(second)?.[0] ?? null,
    note: lines.slice(2, place).join('\n').trim(),
    isComposed,
  };
}
