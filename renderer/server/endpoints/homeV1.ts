/*
 * Holds the request paths of the home page and of the leave requests and recognitions. Paths with
 * variable parts are functions that encode each part.
 */
import { encode, type Id } from './pathParts';

export const homeV1 = {
  section: (name: Id) => `/api/v1/home?surface=desktop&section=${encode(name)}`,
  decide: '/api/v1/home/waiting_on_you/decide',
  focusSnooze: (id: Id) => `/api/v1/home/focus/${encode(id)}/snooze`,
  focusDismiss: (id: Id) => `/api/v1/home/focus/${encode(id)}/dismiss`,
  // The type comes before the ID: `note` and 5 end in `review/note/5/still_accurate`.
  stillAccurate: (subjectType: Id, id: Id) => `/api/v1/home/review/${encode(subjectType)}/${encode(id)}/still_accurate`,
  weekPreference: '/api/v1/home/week/preference',
  leaveRequests: '/api/v1/leave_requests',
  recognitionPosts: '/api/v1/recognitions/posts',
} as const;
