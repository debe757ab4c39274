import type { NotepadMeeting } from '../records/meetingRecords';

type MediaKind = 'audio' | 'document' | 'file';

/** What a note was made from; null for one that somebody wrote. A recording that doesn't tell its type is sound. */
export function mediaKindOf(recording: NotepadMeeting['recording']): MediaKind | null {
  if (!recording) return null;
  const type = typeof recording.content_type === 'string' ? recording.content_type.toLowerCase() : '';
  if (!type || /^(?:audio|video)\//.test(type)) return 'audio';
  return type === 'application/pdf' || type.startsWith('text/') ? 'document' : 'file';
}
