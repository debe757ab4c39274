import { z } from 'zod';
import { currentAccountKey } from '../../composer/unsent/composerDb';
import { savedEntries } from '../../foundation/session/savedEntries';

/** Key of a form's unsaved text. All forms use the same key, because each has its own storage. */
export const FORM = 'new';

/**
 * Stores the unsaved text of a form until its note is created or the user closes the form. The text survives a restart
 * and a sign-out.
 */
function unfinishedForm<Fields extends z.ZodRawShape>(name: string, fields: Fields) {
  const { read, keep } = savedEntries(name, z.object(fields));
  return { read, keep, forget: () => keep(currentAccountKey() ?? '', FORM, null) };
}

export const unfinishedQuickNote = unfinishedForm('quickMeetingNote', { title: z.string(), text: z.string() });
export const unfinishedTranscript = unfinishedForm('pastedTranscript', {
  title: z.string(),
  transcript: z.string(),
  note: z.string(),
});
export const unfinishedTextNote = unfinishedForm('noteFromText', { title: z.string(), content: z.string() });
export const unfinishedVoiceNote = unfinishedForm('spokenNote', {
  title: z.string(),
  transcript: z.string(),
  seconds: z.number(),
});
