/*
 * Checks how the recorder schemas treat complete, partial and malformed server responses. Each row
 * gives a description, a schema, a response and the expected outcome: `same` for a response that
 * comes through unchanged, `refused` for one that fails, or the changed value itself.
 */
import { describe } from 'vitest';
import {
  recorderConfigSchema,
  recordingCaptionsSchema,
  recordingCommentSchema,
  recordingEngagementEventSchema,
  recordingListSchema,
  recordingSchema,
  recordingStatusEventSchema,
  recordingUploadInitSchema,
  sendToChatResponseSchema,
} from './recorder';
import { refused, same, testResponses } from './testResponses';

describe('schemas for server responses about recordings', () => {
  // Has just the fields that `recordingSchema` requires, so removing or spoiling one of them is
  // enough to make it invalid.
  const recording = { id: 1, kind: 'video', title: 'Demo', status: 'ready', visibility: 'private' };
  // The given fields override the valid ones, so `list({ id: '1' })` differs from `list({})` only
  // in its ID, and `visibility: undefined` takes a required value away.
  const list = (fields: object) => ({ recordings: [{ ...recording, ...fields }], next_cursor: null });
  // What remains when the only recording is dropped: the list still passes, but empty.
  const none = { recordings: [], next_cursor: null };
  // The ID '1' is refused in a single recording but becomes 1 in the library list. The word 'a1'
  // can't become a number, so that recording is dropped.
  testResponses([
    ['a configuration with only settings', recorderConfigSchema, { recorder: { settings: {} } }, same],
    ['a configuration without settings', recorderConfigSchema, { recorder: { enabled: true } }, refused],
    ['the last page of the library', recordingListSchema, list({ chapters: null, extra: 1 }), same],
    ['a recording whose ID is a string', recordingSchema, { ...recording, id: '1' }, refused],
    ['a library list with a numeric string as ID', recordingListSchema, list({ id: '1' }), list({})],
    ['a library list with a word as ID', recordingListSchema, list({ id: 'a1' }), none],
    ['a library list with an unknown kind of recording', recordingListSchema, list({ kind: 'gif' }), none],
    ['a library list with a recording without visibility', recordingListSchema, list({ visibility: undefined }), none],
    ['an upload', recordingUploadInitSchema, { recording_id: 1, upload: { signed_blob_id: 'b', url: 'u' } }, same],
    ['an upload without blob', recordingUploadInitSchema, { recording_id: 1, upload: { url: 'u' } }, refused],
    ['a comment with replies', recordingCommentSchema, { id: 1, replies: [{ id: 2, extra: 1 }] }, same],
    ['a reply without id', recordingCommentSchema, { id: 1, replies: [{ body: 'Yes' }] }, { id: 1, replies: [] }],
    ['captions without their text', recordingCaptionsSchema, { recording_id: 1, language: 'en' }, refused],
    [
      'a recording that was already sent to the chat',
      sendToChatResponseSchema,
      { status: 'duplicate', room_id: 1 },
      same,
    ],
    ['an unknown result of sending a recording', sendToChatResponseSchema, { status: 'sent', room_id: 1 }, refused],
    ['a status event without status', recordingStatusEventSchema, { recording_id: 1 }, refused],
    ['an engagement event without numbers', recordingEngagementEventSchema, { recording_id: 1 }, same],
  ]);
});
