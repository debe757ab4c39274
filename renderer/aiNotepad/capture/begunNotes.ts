import { z } from 'zod';
import { keptAccount } from '../../composer/kept/keptDb';
import { keptEntries } from '../../foundation/session/keptEntries';

/** Each form is there once. */
export const FORM = 'new';

/** What is written in a form until its note is made, or the person closes it. A quit or an ended session does neither. */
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
