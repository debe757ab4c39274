/*
 * Serves the notepad's configuration, the caller's preferences, the note templates and the
 * meetings that come up soon. Preferences are changed by merging the validated body into the
 * object that preferencesOf returns. The meeting list joins the calendar with the caller's notes,
 * so that a client can tell which meetings already have a note.
 */
import { z } from 'zod';
import { HOUR_MS } from '../../common/durations';
import { meetingsBetween, occurrenceKey, peopleOf } from '../calendar/calendar';
import { isoTime } from '../company/personPayload';
import { text } from '../http/fields';
import { route } from '../http/route';
import { notepadConfig, preferencesOf } from '../notepad/notepadConfig';
import { notesFor } from '../notepad/notes';
import { noteTemplates } from '../notepad/noteTemplates';

const SHOWN_AHEAD = 12 * HOUR_MS;

/**
 * Unknown keys must be rejected, because every key that passes is copied onto the preferences. An
 * absent key leaves its preference alone, while null, where allowed, overwrites it.
 */
const preferenceRules = z.strictObject({
  meeting_detection_enabled: z.boolean().optional(),
  auto_capture: z.enum(['off', 'prompt', 'auto']).optional(),
  default_notebook_id: text.nullish(),
  default_language: text.nullish(),
  default_template_id: text.nullish(),
  retain_audio_days: z.number().int().min(0).optional(),
  notify_on_ready: z.boolean().optional(),
  capture_consent_granted: z.boolean().optional(),
  action_items_to_tasks: z.boolean().nullish(),
});

export const notepadSettings = [
  route('GET /api/v1/ai_notepad/config', {}, () => ({ ai_notepad: notepadConfig() })),

  route('GET /api/v1/ai_notepad/preferences', {}, ({ company, me }) => preferencesOf(company, me)),

  route('PATCH /api/v1/ai_notepad/preferences', { body: preferenceRules }, ({ company, me, body }) =>
    Object.assign(preferencesOf(company, me), body),
  ),

  route('GET /api/v1/ai_notepad/note_templates', {}, () => ({
    templates: noteTemplates.map((template) => ({ ...template, system_template: true, usage_count: 0 })),
    default_template_id: '11',
  })),

  route('GET /api/v1/ai_notepad/meetings/upcoming', {}, ({ company, me }) => {
    // The time is read once, so the search window, starts_in_seconds and in_progress agree. A
    // meeting that began 90 seconds ago has -90 and counts as in progress.
    const now = company.now();
    const notes = notesFor(company, me);
    const meetings = meetingsBetween(company, me, now, now + SHOWN_AHEAD).map((meeting) => {
      const people = peopleOf(meeting.event);
      // A note belongs to this occurrence when it was created with the same key as its
      // calendar_event_id. If several match, the first one found is reported, and without a match
      // meeting_id is null.
      const key = occurrenceKey(meeting);
      return {
        calendar_event_id: key,
        calendar_provider: 'company',
        title: meeting.title,
        starts_at: isoTime(meeting.startsAt),
        ends_at: isoTime(meeting.endsAt),
        join_url: meeting.joinUrl,
        location: meeting.location || null,
        starts_in_seconds: Math.round((meeting.startsAt - now) / 1000),
        in_progress: meeting.startsAt <= now,
        meeting_id: notes.find(({ calendarEventId }) => calendarEventId === key)?.id ?? null,
        transcription_hints: people.map(({ name }) => name),
        attendees: people.map(({ id, name, email }) => ({ user_id: id, name, email })),
        attendee_count: people.length,
      };
    });
    // These values are the same for every user and don't depend on the preferences.
    return { meetings, meta: { enabled: true, lead_minutes: 5, next_poll_in_seconds: 300 } };
  }),
];
