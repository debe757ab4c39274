/*
 * Picks the first failure text that isn't blank, and falls back to a general translated message.
 */
import { translator } from '../../foundation/text/translator';
import type { NotepadMeeting } from '../records/meetingRecords';

export const processingFailureText = ({ failure_reason, error_message }: NotepadMeeting): string =>
  failure_reason?.trim() || error_message?.trim() || translator.__('ai_notepad_processing_failed');
