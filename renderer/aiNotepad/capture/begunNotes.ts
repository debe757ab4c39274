import { z } from 'zod';
import { keptAccount } from '../../composer/kept/keptDb';
import { keptEntries } from '../../foundation/session/keptEntries';

/**
 * Key of the unsaved text in a form's storage. Each form has its own storage and is open only once, so all forms can
 * use the same key.
 */
export const FORM = 'new';

/**
 * Keeps the unsaved text of a form until its note is created or the user closes the form. It survives a restart and a
 * sign-out.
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
