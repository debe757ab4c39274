import type { Id } from '../../server/endpoints/pathParts';
import type { SummaryArtifact } from './contentState';

/** Returns the summary in the form that the screens use. Null when the server has written none. */
export const summaryArtifactOf = (meetingId: Id, content: string | null | undefined): SummaryArtifact | null =>
  content
    ? { id: `summary-${meetingId}`, meeting_id: String(meetingId), type: 'summary', content, status: 'ready' }
    : null;
