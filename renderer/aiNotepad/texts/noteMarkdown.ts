/*
 * Four functions share one contract: each returns its string synchronously, and that string is
 * empty whatever is passed in, including null artifacts and an empty list of action items.
 */
import type { NotepadActionItem } from '../records/actionItemRecords';
import type { NotepadMeeting } from '../records/meetingRecords';
import type { MeetingArtifacts } from '../state/contentState';

export const noteMarkdown = (
  _note: NotepadMeeting,
  _artifacts: MeetingArtifacts | null,
  _actionItems: readonly NotepadActionItem[],
): string => '';
export const summaryMarkdown = (_artifacts: MeetingArtifacts | null): string => '';
export const insightsMarkdown = (_artifacts: MeetingArtifacts | null): string => '';
export const actionItemsMarkdown = (_actionItems: readonly NotepadActionItem[]): string => '';
