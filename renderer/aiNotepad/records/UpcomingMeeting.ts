import { z } from 'zod';
import {
  anything,
  listOf,
  nullishNumber,
  nullishNumberOrText,
  nullishText,
  optionalFlag,
  textList,
} from '../../server/apiSchemas/schemaParts';
import type { RecordOf } from './RecordOf';

/** An event in the user's calendar that is running or starts soon. */
export const UpcomingMeeting = z.looseObject({
  calendar_event_id: nullishText,
  calendar_provider: nullishText,
  title: nullishText,
  starts_at: nullishText,
  ends_at: nullishText,
  join_url: nullishText,
  location: nullishText,
  starts_in_seconds: nullishNumber,
  in_progress: optionalFlag,
  /** ID of the note that already exists for the event. */
  meeting_id: nullishNumberOrText,
  transcription_hints: textList.optional(),
  note_template_id: nullishNumberOrText,
  attendees: anything,
  attendee_count: anything,
});
export type UpcomingMeeting = RecordOf<typeof UpcomingMeeting>;

export const upcomingMeetingsResponse = z.looseObject({
  meetings: listOf(UpcomingMeeting),
  meta: z
    .looseObject({ enabled: optionalFlag, lead_minutes: nullishNumber, next_poll_in_seconds: nullishNumber })
    .optional(),
});
export type UpcomingMeetings = RecordOf<typeof upcomingMeetingsResponse>;
