import { isRecord } from '../../common/isRecord';
import { atSessionEnd } from '../foundation/session/sessionLife';
import type { AppThunk } from '../foundation/store/store';
import { textOrEmpty } from '../server/chatAdapters/valueRules';
import type { AiChatCitation } from './state/detailState';

interface ChatStream {
  /** Ends the answer that is coming. A send replaces it; the end of a stream clears its own alone. */
  controller: AbortController | null;
  /** Questions since the panel opened. */
  messageCount: number;
  /** When the last question was sent, in milliseconds since the epoch. */
  sentAt: number;
}

/** The one answer that the notepad's chat is getting. */
export const notepadChatStream: ChatStream = { controller: null, messageCount: 0, sentAt: 0 };

atSessionEnd(() => {
  notepadChatStream.controller?.abort();
  Object.assign(notepadChatStream, { controller: null, messageCount: 0, sentAt: 0 });
});

export const cancelNotepadChatStream = (): AppThunk => () => notepadChatStream.controller?.abort();

/** Null for a citation that quotes nothing. */
export function notepadChatCitation(payload: unknown): AiChatCitation | null {
  const citation = isRecord(payload) ? payload : {};
  const text = textOrEmpty(citation.excerpt) || textOrEmpty(citation.text);
  if (!text) return null;
  const { transcript_segment_id: segmentId, meeting_id: meetingId } = citation;
  return { segmentId: String(segmentId ?? ''), text, ...(meetingId != null && { meetingId: String(meetingId) }) };
}
