import { z } from 'zod';
import { eventsBetween } from '../calendar/events';
import { isoTime } from '../company/personPayload';
import { text } from '../http/fields';
import { route } from '../http/route';
import { notepadConfig, preferencesOf } from '../notepad/notepadConfig';
import { notesFor } from '../notepad/notes';
import { noteTemplates } from '../notepad/noteTemplates';

const HOUR = 3_600_000;
const SHOWN_AHEAD = 12 * HOUR;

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

/** What the company and the person have chosen for the notepad, and the meetings that it prepares for. */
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
    const now = company.now();
    const notes = notesFor(company, me);
    const meetings = eventsBetween(company, me, now, now + SHOWN_AHEAD).map((event) => ({
      calendar_event_id: event.id,
      calendar_provider: 'company',
      title: event.title,
      starts_at: isoTime(event.startsAt),
      ends_at: isoTime(event.endsAt),
      join_url: event.joinUrl,
      location: event.location,
      starts_in_seconds: Math.round((event.startsAt - now) / 1000),
      in_progress: event.startsAt <= now,
      meeting_id: notes.find(({ calendarEventId }) => calendarEventId === event.id)?.id ?? null,
      transcription_hints: event.attendees.map(({ name }) => name),
      attendees: event.attendees.map(({ id, name, email }) => ({ user_id: id, name, email })),
      attendee_count: event.attendees.length,
    }));
    return { meetings, meta: { enabled: true, lead_minutes: 5, next_poll_in_seconds: 300 } };
  }),
];
