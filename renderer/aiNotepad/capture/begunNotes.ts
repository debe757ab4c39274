import { z } from 'zod';
import { keptAccount } from '../../composer/kept/keptDb';
import { keptEntries } from '../../foundation/session/keptEntries';

/** Key of a form's unsaved text. All forms use the same key, because each has its own storage. */
export const FORM = 'new';

/**
 * Stores the unsaved text of a form until its note is created or the user closes the form. The text survives a restart
 * and a sign-out.
 */
function begunForm<Fields extends z.ZodRawShape>(name: string, fields: Fields) {
  const { read, keep } = keptEntries(name, z.object(fields));
  return { read, keep, forget: () => keep(keptAccount() ?? '', FORM, null) };
}

export const begunQuickNote = begunForm('quickMeetingNote', { title: z.string(), text: z.string() });
export const begunPaste = begunForm('pastedTranscript', {
  title: z.string(),
  transcript: z.string(),
  note: z.string(),
});
export const begunContent = begunForm('noteFromText', { title: z.string(), content: z.string() });
export const begunVoiceNote = begunForm('spokenNote', {
  title: z.string(),
  transcript: z.string(),
  seconds: z.number(),
});
