import { isRecord } from '../../common/isRecord';
import { atSessionEnd } from '../foundation/session/sessionLife';
import type { AppThunk } from '../foundation/store/store';
import { textOrEmpty } from '../server/chatAdapters/valueRules';
import type { AiChatCitation } from './state/detailState';

interface ChatStream {
  /**
   * Cancels the AI's running response. When an older response ends, it must not clear the controller of a newer one.
   */
  controller: AbortController | null;
  /** Number of questions that the user has asked the AI since sign-in. */
  messageCount: number;
  /** When the last question was sent, in milliseconds since the epoch. */
  sentAt: number;
}

/** The running response in the notepad's chat. There is only one at a time. */
export const notepadChatStream: ChatStream = { controller: null, messageCount: 0, sentAt: 0 };

atSessionEnd(() => {
  notepadChatStream.controller?.abort();
  Object.assign(notepadChatStream, { controller: null, messageCount: 0, sentAt: 0 });
});

export const cancelNotepadChatStream = (): AppThunk => () => notepadChatStream.controller?.abort();

/** Null when the citation has no text. */
export function notepadChatCitation(payload: unknown): AiChatCitation | null {
  const citation = isRecord(payload) ? payload : {};
  const text = textOrEmpty(citation.excerpt) || textOrEmpty(citation.text);
  if (!text) return null;
  const { transcript_segment_id: segmentId, meeting_id: meetingId } = citation;
  return { segmentId: String(segmentId ?? ''), text, ...(meetingId != null && { meetingId: String(meetingId) }) };
}
