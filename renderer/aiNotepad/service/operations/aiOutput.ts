import { aiNotepadV1 } from '../../../server/endpoints/aiNotepadV1';
import type { Id } from '../../../server/endpoints/pathParts';
import { NotepadArtifacts } from '../../records/artifactRecords';
import { type NoteTemplate, noteTemplatesAnswer } from '../../records/settingsRecords';
import { NotepadTranscript, speakersAnswer } from '../../records/transcriptRecords';
import { upcomingMeetingsAnswer } from '../../records/UpcomingMeeting';
import { operation, queryText, quietOperation, read, type Token, writeUntilKnown } from '../notepadRequest';
import { parseNotepadConfig } from '../parseSettings';
import { fittingAnswer, validateAnswer } from '../validateAnswer';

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
    const answer = await read(token, aiNotepadV1.transcript(id) + query);
    return fittingAnswer(NotepadTranscript, answer, 'getTranscript') ?? { ready: false, speakers: [], segments: [] };
  },
);

export const renameTranscriptSpeaker = operation(
  'renameTranscriptSpeaker',
  async (token: Token, id: Id, speakerId: string, name: string) => {
    const answer = await writeUntilKnown(token, 'PATCH', aiNotepadV1.transcriptSpeaker(id, speakerId), {
      body: { name },
    });
    return validateAnswer(speakersAnswer, answer, 'renameTranscriptSpeaker');
  },
);

export const getArtifacts = operation('getArtifacts', async (token: Token, id: Id) =>
  fittingAnswer(NotepadArtifacts, await read(token, aiNotepadV1.artifacts(id)), 'getArtifacts'),
);

interface NoteTemplates {
  templates: NoteTemplate[];
  defaultTemplateId: string | null;
}

export const listNoteTemplates = quietOperation(
  'listNoteTemplates',
  async (token: Token): Promise<NoteTemplates | undefined> => {
    const answer = await read(token, aiNotepadV1.noteTemplates, true);
    const list = fittingAnswer(noteTemplatesAnswer, answer, 'listNoteTemplates');
    return list && { templates: list.templates, defaultTemplateId: list.default_template_id ?? null };
  },
);

export const getUpcomingMeetings = quietOperation('getUpcomingMeetings', async (token: Token) =>
  fittingAnswer(upcomingMeetingsAnswer, await read(token, aiNotepadV1.upcomingMeetings, true), 'getUpcomingMeetings'),
);

export const getConfig = operation('getConfig', async (token: Token) =>
  parseNotepadConfig(await read(token, aiNotepadV1.config)),
);
