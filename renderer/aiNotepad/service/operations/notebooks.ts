/*
 * Reads and changes notebooks and the user's preferences, and gets the authorization for a Pusher
 * channel. Each operation takes the token first and checks the response before passing it on. A
 * notebook response that doesn't fit its schema becomes undefined, while misfitting preferences
 * are logged and still returned. Deletion is stricter: it throws unless the response confirms it
 * or is null.
 */
import { aiNotepadV1 } from '../../../server/endpoints/aiNotepadV1';
import type { Id } from '../../../server/endpoints/pathParts';
import { sendRequest } from '../../../server/sendRequest';
import {
  type NotepadNotebook,
  notebookDeletedResponse,
  notebookResponse,
  notebooksResponse,
  toNotebook,
} from '../../records/notebookRecords';
import { NotepadPreferences } from '../../records/settingsRecords';
import { ChannelAuth } from '../../records/transferRecords';
import { AiNotepadApiError } from '../AiNotepadApiError';
import {
  idempotencyHeaders,
  operation,
  quietOperation,
  type Repeatable,
  rawOperation,
  read,
  type Token,
  write,
  writeUntilKnown,
} from '../notepadRequest';
import { parseNotepadPreferences } from '../parseSettings';
import { fittingResponse, validateAnswer } from '../validateAnswer';

/**
 * Unwraps the field `notebook` of a response. Undefined means only that the response was
 * unreadable, not that the change failed, because the request has already been answered by then.
 */
const notebookIn = (response: unknown, name: string): NotepadNotebook | undefined => {
  const fitting = fittingResponse(notebookResponse, response, name);
  return fitting && toNotebook(fitting.notebook);
};

/**
 * An unreadable list gives undefined instead of an empty array, so callers can tell it from a user
 * without notebooks.
 */
export const listNotebooks = quietOperation('listNotebooks', async (token: Token) =>
  fittingResponse(notebooksResponse, await read(token, aiNotepadV1.notebooks), 'listNotebooks')?.notebooks.map(
    toNotebook,
  ),
);

export interface NewNotebook extends Repeatable {
  title: string;
  description?: string;
}

export const createNotebook = operation(
  'createNotebook',
  async (token: Token, { title, description, idempotencyKey }: NewNotebook) => {
    const request = { body: { notebook: { title, description } }, headers: idempotencyHeaders(idempotencyKey) };
    return notebookIn(await writeUntilKnown(token, 'POST', aiNotepadV1.notebooks, request), 'createNotebook');
  },
);

/**
 * Sends the title alone and no idempotency key: setting the same title twice ends in the same
 * state, unlike creating twice.
 */
export const renameNotebook = operation('renameNotebook', async (token: Token, id: Id, title: string) => {
  const body = { notebook: { title } };
  return notebookIn(await writeUntilKnown(token, 'PATCH', aiNotepadV1.notebook(id), { body }), 'renameNotebook');
});

export const deleteNotebook = operation(
  'deleteNotebook',
  async (token: Token, id: Id): Promise<{ unfiledNotes: number | null }> => {
    const response = await writeUntilKnown(token, 'DELETE', aiNotepadV1.notebook(id));
    // Must precede the schema check, which would reject null. A null response counts as deleted,
    // with an unknown number of notes.
    if (response === null) return { unfiledNotes: null };
    const deleted = notebookDeletedResponse.safeParse(response);
    // `data` is undefined when the response doesn't fit, so a misfit and `deleted: false` both
    // throw here.
    if (!deleted.data?.deleted) throw new AiNotepadApiError('unknown_error', 'deleteNotebook: not deleted');
    // `??` keeps a count of 0 apart from a missing count, which becomes null.
    return { unfiledNotes: deleted.data.unfiled_notes ?? null };
  },
);

/** Rejects with the original error, not with an `AiNotepadApiError`. */
export const getPreferences = rawOperation('getPreferences', async (token: Token) =>
  parseNotepadPreferences(await read(token, aiNotepadV1.preferences, true)),
);

/** Sends only the changed preferences. Errors are passed on unchanged. */
export const updatePreferences = rawOperation(
  'updatePreferences',
  async (token: Token, changes: Partial<NotepadPreferences>) => {
    const response = await write(token, 'PATCH', aiNotepadV1.preferences, { body: changes });
    return validateAnswer(NotepadPreferences, response, 'updatePreferences');
  },
);

export const getPusherAuth = operation('getPusherAuth', async (token: Token, channelName: string, socketId: string) => {
  const body = { channel_name: channelName, socket_id: socketId };
  // `write` would count this request as a change, and notes that are being loaded would be requested again.
  return ChannelAuth.parse(await sendRequest(token, 'POST', aiNotepadV1.pusherAuth, { body }));
});
