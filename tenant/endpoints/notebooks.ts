/*
 * Lets users list, create, rename and delete the notebooks that notes are filed in. Members see a
 * notebook in their list, but only its owner can rename or delete it, which findOwn enforces. Both
 * creating and renaming pass through checkTitle before anything is stored. Notebooks live in a map
 * by id, while each note points to its notebook object, so deleting one has to update both sides.
 */
import { z } from 'zod';
import type { Company } from '../company/Company';
import type { Person } from '../company/records';
import { nonBlank, text } from '../http/fields';
import { handleOnce } from '../http/handleOnce';
import { Reply } from '../http/Reply';
import { refuse } from '../http/refuse';
import { route, type SignedInCall } from '../http/route';
import { touch } from '../notepad/noteEvents';
import { notebookPayload } from '../notepad/notePayload';
import { findNotebook, type Notebook, nextNotepadId, notepadOf } from '../notepad/notes';

const titleRules = z.strictObject({
  notebook: z.strictObject({ title: nonBlank.max(120), description: text.optional() }),
});

const payloadOf = (company: Company, notebook: Notebook, me: Person) => ({
  notebook: notebookPayload(notebook, [...notepadOf(company).notes.values()], me),
});

/**
 * Titles must be unique among the caller's own notebooks, ignoring case. A notebook being renamed
 * is left out, so "plans" can become "Plans". Notebooks shared by others don't count.
 */
function checkTitle({ company, me }: SignedInCall, title: string, renamed?: Notebook): void {
  const isTaken = [...notepadOf(company).notebooks.values()].some(
    (each) => each !== renamed && each.owner === me && each.title.toLowerCase() === title.toLowerCase(),
  );
  // Callers write the title right after this check, so they rely on refuse not returning.
  if (isTaken) refuse(422, 'title_taken', 'You already have a notebook of this name.');
}

function findOwn({ company, me, params }: SignedInCall): Notebook {
  const notebook = findNotebook(company, params.notebook, me);
  return notebook.owner === me ? notebook : refuse(403, 'insufficient_permissions', 'Only its owner may do that.');
}

export const notebooks = [
  route('GET /api/v1/ai_notepad/notebooks', {}, ({ company, me }) => {
    const { notebooks: all, notes } = notepadOf(company);
    // The filter builds a new array, so sorting it doesn't disturb the stored order.
    const open = [...all.values()]
      .filter(({ owner, members }) => owner === me || members.has(me))
      .sort((a, b) => a.title.localeCompare(b.title));
    return { notebooks: open.map((notebook) => notebookPayload(notebook, [...notes.values()], me)) };
  }),

  route('POST /api/v1/ai_notepad/notebooks', { body: titleRules }, (call) =>
    handleOnce(call, () => {
      const { company, me, body } = call;
      checkTitle(call, body.notebook.title);
      const notebook = { id: nextNotepadId(company), title: body.notebook.title, owner: me, members: new Map() };
      notepadOf(company).notebooks.set(notebook.id, notebook);
      return new Reply(201, payloadOf(company, notebook, me));
    }),
  ),

  route('PATCH /api/v1/ai_notepad/notebooks/:notebook', { body: titleRules }, (call) => {
    const notebook = findOwn(call);
    checkTitle(call, call.body.notebook.title, notebook);
    notebook.title = call.body.notebook.title;
    return payloadOf(call.company, notebook, call.me);
  }),

  route('DELETE /api/v1/ai_notepad/notebooks/:notebook', {}, (call) => {
    const notebook = findOwn(call);
    const { notebooks: all, notes } = notepadOf(call.company);
    // This takes in notes of every owner, also those in the trash, and all of them count as
    // unfiled in the reply.
    const filed = [...notes.values()].filter((note) => note.notebook === notebook);
    // Notes hold the notebook object itself, so removing it from the map alone would leave them
    // pointing to a deleted notebook.
    for (const note of filed) {
      note.notebook = null;
      touch(call.company, note);
    }
    all.delete(notebook.id);
    return { deleted: true, id: notebook.id, unfiled_notes: filed.length };
  }),
];
