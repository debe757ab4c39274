import type { ZodType, z } from 'zod';
import { refuse } from '../http/refuse';
import { type Route, type Rules, route, type SignedInCall } from '../http/route';
import { canEdit, findNote, type Note } from './notes';

export interface NoteCall<Query = unknown, Body = unknown> extends SignedInCall<Query, Body> {
  note: Note;
}

/**
 * Adds an endpoint below the path of a note, for example "POST /pin". Only people who can read the note can use the
 * endpoint.
 */
export function noteRoute<Query extends ZodType, Body extends ZodType>(
  line: string,
  rules: Rules<Query, Body>,
  handler: (call: NoteCall<z.output<Query>, z.output<Body>>) => unknown,
): Route {
  const [method, path = ''] = line.split(' ');
  return route(`${method} /api/v1/ai_notepad/meetings/:note${path}`, rules, (call) =>
    handler({ ...call, note: findNote(call.company, call.params.note, call.me) }),
  );
}

export function checkCanEdit({ note, me }: Pick<NoteCall, 'note' | 'me'>): void {
  if (!canEdit(note, me)) refuse(403, 'insufficient_permissions', 'You may read this note only.');
}

export function checkOwner({ note, me }: Pick<NoteCall, 'note' | 'me'>): void {
  if (note.owner !== me) refuse(403, 'insufficient_permissions', 'Only its owner may do that.');
}
