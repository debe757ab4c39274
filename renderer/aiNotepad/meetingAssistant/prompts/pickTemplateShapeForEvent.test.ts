import { expect, test } from 'vitest';
import * as slice from '../../aiNotepadSlice';
import type { UpcomingMeeting } from '../../records/UpcomingMeeting';
import { notepadAfter } from '../../testRecords';
import { pickTemplateShapeForEvent } from './pickTemplateShapeForEvent';

type Actions = Parameters<typeof notepadAfter>[0];

test('uses the template that the user has chosen for the meeting, or else the one stored on the server, or else the default', () => {
  const templates = slice.noteTemplatesLoaded({
    templates: [
      { id: 7, name: 'Team' },
      { id: 8, name: 'Sale' },
    ],
    defaultTemplateId: null,
  });
  const remember = (note_template_id: unknown) =>
    slice.upcomingMeetingsLoaded({
      meetings: [{ calendar_event_id: 'e', note_template_id } as UpcomingMeeting],
      enabled: true,
      nextPollInSeconds: null,
    });
  const pick = (shape: number | 'auto') => slice.upcomingNoteShapeChosen({ calendarEventId: 'e', shape });
  const shape = (...actions: Actions) => {
    const choice = pickTemplateShapeForEvent(notepadAfter([templates, ...actions]), 'e');
    return `${choice.shape} ${choice.source}`;
  };
  expect(shape(remember('8'))).toBe('8 remembered');
  expect(shape(remember('8'), pick('auto'))).toBe('8 remembered');
  expect(shape(remember(-3), pick('auto'))).toBe('auto pick');
  expect(shape(remember('8'), pick(7))).toBe('7 pick');
  expect(shape(slice.preferencesLoaded({ default_template_id: '7' }))).toBe('7 default');
  expect(shape(slice.preferencesLoaded({ default_template_id: '7.5' }))).toBe('auto auto');
});
