import { z } from 'zod';
import { isRecord } from '../../../common/isRecord';
import { log } from '../../foundation/log/log';
import { fitsSchema } from '../../server/apiSchemas/fitsSchema';
import { safeParseResponse } from '../../server/apiSchemas/schemaParts';
import { validate } from '../../server/chatService/serviceAnswers';
import {
  NotepadMeeting,
  type NotepadMeetingDetail,
  NotepadMeetingRow,
  toNotepadMeeting,
} from '../records/meetingRecords';
import type { RecordOf } from '../records/RecordOf';

/** Checks a response. An invalid one is logged, but returned anyway. */
export function validateAnswer<Schema extends z.ZodType>(
  schema: Schema,
  response: unknown,
  name: string,
): RecordOf<Schema> | undefined {
  return validate(name, schema, response, '[aiNotepadService/validate]') as RecordOf<Schema> | undefined;
}

/** Checks a response. An invalid one is logged, and undefined is returned. */
export function fittingResponse<Schema extends z.ZodType>(
  schema: Schema,
  response: unknown,
  name: string,
  complaint = 'response shape mismatch',
): RecordOf<Schema> | undefined {
  if (fitsSchema(schema, response)) return response as RecordOf<Schema>;
  const checked = safeParseResponse(schema, response);
  if (checked.success) return checked.data as RecordOf<Schema>;
  log.warn(`[aiNotepadService/${name}]`, complaint, z.prettifyError(checked.error));
  return undefined;
}

/** Returns the note in a response. It is either the response itself or its field `meeting`. */
export function parseMeetingAnswer(
  response: unknown,
  name: string,
  schema: typeof NotepadMeetingRow | typeof NotepadMeetingDetail = NotepadMeetingRow,
): NotepadMeeting | undefined {
  if (response == null) return undefined;
  const value = isRecord(response) && 'meeting' in response ? response.meeting : response;
  const strict = safeParseResponse(schema, value);
  if (strict.success) return toNotepadMeeting(strict.data);
  return validateAnswer(NotepadMeeting, value, name);
}
