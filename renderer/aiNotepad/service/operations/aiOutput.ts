/*
 * Reads what the AI made from a note, such as its transcript and artifacts, and the templates,
 * upcoming meetings and settings that belong to the notepad. Functions built by `operation` reject
 * when the request fails, while those built by `quietOperation` log the failure and return
 * undefined, so their callers must handle a missing result. The one change here renames a speaker.
 */
import { aiNotepadV1 } from '../../../server/endpoints/aiNotepadV1';
import type { Id } from '../../../server/endpoints/pathParts';
import { NotepadArtifacts } from '../../records/artifactRecords';
import { type NoteTemplate, noteTemplatesResponse } from '../../records/settingsRecords';
import { NotepadTranscript, speakersResponse } from '../../records/transcriptRecords';
import { upcomingMeetingsResponse } from '../../records/UpcomingMeeting';
import { operation, queryText, quietOperation, read, type Token, writeUntilKnown } from '../notepadRequest';
import { parseNotepadConfig } from '../parseSettings';
import { fittingResponse, validateAnswer } from '../validateAnswer';

/**
 * `perPage` counts only when `limit` is missing.
 */
export interface SegmentPaging {
  cursor?: number | null;
  limit?: number;
  perPage?: number;
  full?: boolean;
}

export const getTranscript = operation(
  'getTranscript',
  async (token: Token, id: Id, { cursor, limit, perPage, full }: SegmentPaging = {}): Promise<NotepadTranscript> => {
    const query = queryText({ cursor, limit: limit ?? perPage, full });
    const response = await read(token, aiNotepadV1.transcript(id) + query);
    // A response that doesn't fit counts as a transcript that isn't ready, so callers always get
    // an object. Failed requests still reject.
    return (
      fittingResponse(NotepadTranscript, response, 'getTranscript') ?? { ready: false, speakers: [], segments: [] }
    );
  },
);

export const renameTranscriptSpeaker = operation(
  'renameTranscriptSpeaker',
  async (token: Token, id: Id, speakerId: string, name: string) => {
    // Can be repeated without an idempotency key, because setting the same name twice leaves the
    // same name.
    const response = await writeUntilKnown(token, 'PATCH', aiNotepadV1.transcriptSpeaker(id, speakerId), {
      body: { name },
    });
    return validateAnswer(speakersResponse, response, 'renameTranscriptSpeaker');
  },
);

export const getArtifacts = operation('getArtifacts', async (token: Token, id: Id) =>
  fittingResponse(NotepadArtifacts, await read(token, aiNotepadV1.artifacts(id)), 'getArtifacts'),
);

interface NoteTemplates {
  templates: NoteTemplate[];
  defaultTemplateId: string | null;
}

export const listNoteTemplates = quietOperation(
  'listNoteTemplates',
  async (token: Token): Promise<NoteTemplates | undefined> => {
    // The last argument is `quiet404`. Other failures are still logged by `quietOperation`.
    const response = await read(token, aiNotepadV1.noteTemplates, true);
    const list = fittingResponse(noteTemplatesResponse, response, 'listNoteTemplates');
    // Undefined means that the list couldn't be loaded, whereas a null `defaultTemplateId` means
    // that the server named no default.
    return list && { templates: list.templates, defaultTemplateId: list.default_template_id ?? null };
  },
);

export const getUpcomingMeetings = quietOperation('getUpcomingMeetings', async (token: Token) =>
  fittingResponse(
    upcomingMeetingsResponse,
    await read(token, aiNotepadV1.upcomingMeetings, true),
    'getUpcomingMeetings',
  ),
);

export const getConfig = operation('getConfig', async (token: Token) =>
  parseNotepadConfig(await read(token, aiNotepadV1.config)),
);
