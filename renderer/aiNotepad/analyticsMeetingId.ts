import type { Id } from '../server/endpoints/pathParts';

/** Returns the ID as a number where possible, as analytics expect it. */
export const analyticsMeetingId = (meetingId: Id): Id => Number(meetingId) || meetingId;
