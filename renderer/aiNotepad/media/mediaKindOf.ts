import type { NotepadMeeting } from '../records/meetingRecords';

type MediaKind = 'audio' | 'document' | 'file';

/** Type of the file from which a note was created. Null for typed notes. Recordings without a type count as audio. */
export function mediaKindOf(recording: NotepadMeeting['recording']): MediaKind | null {
  if (!recording) return null;
  const type = typeof recording.content_type === 'string' ? recording.content_type.toLowerCase() : '';
  if (!type || /^(?:audio|video)\//.test(type)) return 'audio';
  return type === 'application/pdf' || type.startsWith('text/') ? 'document' : 'file';
}
