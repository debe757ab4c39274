import type { Id } from '../server/endpoints/pathParts';

/** Usage events name a note by its number where it has one. */
export const analyticsMeetingId = (meetingId: Id): Id => Number(meetingId) || meetingId;
