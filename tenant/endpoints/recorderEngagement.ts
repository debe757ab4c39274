/*
 * Handles what people do with a finished recording: reading its transcript, watching, commenting,
 * sharing it with colleagues or by link, and posting it to a chat. Comments, shares and links are
 * kept on the recording itself, and changes to comments are followed by an engagement event.
 * Viewers, shares and links are open to editors only, so those handlers call `checkEditor` first.
 * Creating comments and links and sending to chat go through `handleOnce`, since a client may
 * repeat such requests.
 */
import { z } from 'zod';
import { checkCanWrite } from '../chat/checkCanWrite';
import { replyFields } from '../chat/makeMessage';
import { findMessage, memberRoom } from '../chat/rooms';
import { id, nonBlank, text } from '../http/fields';
import { handleOnce } from '../http/handleOnce';
import { Reply } from '../http/Reply';
import { refuse } from '../http/refuse';
import { notifyRecordingEngagement, watch } from '../recorder/recorderEvents';
import { shareLinkPayload, threadPayload, viewerPayload } from '../recorder/recordingPayload';
import { type RecordingCall, recordingRoute } from '../recorder/recordingRoute';
import { canEdit, nextRecorderId, type Recording } from '../recorder/recordings';
import { sendRecording } from '../recorder/sendRecording';
import { makeLink } from '../recorder/shareLinks';

const SENT_VIEWERS = 100;

/**
 * Cuts the time of day out of an ISO date: 75.5 seconds give "00:01:15.500". This works for values
 * from 0 up to, but not including, 24 hours.
 */
const clock = (seconds: number) => new Date(seconds * 1000).toISOString().slice(11, 23);

/**
 * Returns the transcript as subtitles. For languages other than English, only adds the language in brackets to each
 * line, because the mock server can't translate.
 */
function captionsOf({ transcript }: Recording, language: string): string {
  const mark = language === 'en' ? '' : `[${language}] `;
  const cues = transcript.map(({ start, end, text: said }) => `${clock(start)} --> ${clock(end)}\n${mark}${said}\n`);
  // Subtitles need an empty line after the header and between cues. Each piece already ends with a
  // line break, and joining with another one produces that line.
  return ['WEBVTT\n', ...cues].join('\n');
}

/**
 * Each endpoint that reads or changes shares answers with this full list, so clients can replace
 * theirs instead of patching it.
 */
const sharesResponse = ({ id: recordingId, shares }: Recording) => ({
  recording_id: recordingId,
  shares: shares.map(({ id: shareId, person, permission }) => ({
    id: shareId,
    user_id: person.id,
    name: person.name,
    email: person.email,
    permission,
  })),
});

/**
 * Throws through `refuse` if the caller can't edit, so callers need no check of a result.
 */
function checkEditor({ recording, me }: RecordingCall): void {
  if (!canEdit(recording, me)) refuse(403, 'insufficient_permissions', 'You may watch this recording only.');
}

const permission = z.enum(['viewer', 'editor']);

/** Endpoints for watching, commenting on and sharing a recording. */
export const recorderEngagement = [
  recordingRoute('GET /transcript', {}, ({ recording }) => ({
    recording_id: recording.id,
    language: 'en',
    has_transcript: recording.transcript.length > 0,
    segments: recording.transcript,
    text: recording.transcript.map((segment) => segment.text).join(' '),
  })),

  recordingRoute('GET /captions', { query: z.strictObject({ lang: text.default('en') }) }, ({ recording, query }) => ({
    recording_id: recording.id,
    language: query.lang,
    vtt: captionsOf(recording, query.lang),
  })),

  recordingRoute('GET /viewers', {}, (call) => {
    checkEditor(call);
    const { company, recording } = call;
    // The whole list is built first, because `total` and `truncated` describe it rather than the
    // part that is sent: 120 viewers give 100 entries, a total of 120 and `truncated` set. Link
    // plays are summed separately, over revoked links too.
    const viewers = viewerPayload(company, recording);
    return {
      recording_id: recording.id,
      duration_seconds: recording.seconds,
      viewers: viewers.slice(0, SENT_VIEWERS),
      total: viewers.length,
      truncated: viewers.length > SENT_VIEWERS,
      limit: SENT_VIEWERS,
      link_plays: recording.links.reduce((sum, { views }) => sum + views, 0),
    };
  }),

  recordingRoute(
    'POST /watch',
    { body: z.strictObject({ ranges: z.array(z.tuple([z.number().min(0), z.number().min(0)])).min(1) }) },
    ({ company, me, recording, body }) => {
      // Only the furthest end counts: the ranges [0, 10] and [40, 55] are passed on as 55. The
      // schema demands at least one range, as Math.max of nothing would be -Infinity.
      watch(company, recording, me, Math.max(...body.ranges.map(([, end]) => end)));
    },
  ),

  recordingRoute('GET /comments', {}, ({ me, recording }) => ({
    recording_id: recording.id,
    can_comment: true,
    comments: recording.comments
      .filter(({ parent }) => !parent)
      .map((comment) => threadPayload(comment, recording, me)),
  })),

  recordingRoute(
    'POST /comments',
    {
      body: z.strictObject({
        body: nonBlank.max(4000),
        anchor_seconds: z.number().int().min(0).optional(),
        parent_comment_id: id.optional(),
      }),
    },
    (call) =>
      handleOnce(call, () => {
        const { company, me, recording, body } = call;
        // An unknown parent id isn't refused; the comment then has no parent and starts its own
        // thread. `parent` holds the comment object rather than its id, which the deletion below
        // relies on.
        const comment = {
          id: nextRecorderId(company),
          author: me,
          text: body.body,
          at: company.now(),
          anchorSeconds: body.anchor_seconds ?? null,
          parent: recording.comments.find((each) => each.id === body.parent_comment_id) ?? null,
        };
        recording.comments.push(comment);
        // Sent after the comment is in the list, so that whoever reacts to the event finds it
        // there.
        notifyRecordingEngagement(company, recording);
        return new Reply(201, { comment: threadPayload(comment, recording, me) });
      }),
  ),

  recordingRoute('DELETE /comments/:comment', {}, ({ company, me, recording, params }) => {
    const comment = recording.comments.find((each) => each.id === Number(params.comment));
    if (!comment) return refuse(404, 'comment_not_found', 'This comment is gone.');
    // The author of a comment may delete it, and so may the owner of the recording. Other editors
    // may not.
    if (comment.author !== me && recording.owner !== me) refuse(403, 'forbidden', 'This comment is not yours.');
    // Removes the comment together with its direct replies, which would otherwise point to a
    // parent that is no longer in the list.
    recording.comments = recording.comments.filter((each) => each !== comment && each.parent !== comment);
    notifyRecordingEngagement(company, recording);
  }),

  recordingRoute('GET /shares', {}, (call) => {
    checkEditor(call);
    return sharesResponse(call.recording);
  }),

  recordingRoute('POST /shares', { body: z.strictObject({ user_id: id, permission }) }, (call) => {
    checkEditor(call);
    const { company, recording, body } = call;
    const person = company.people.get(body.user_id) ?? refuse(404, 'user_not_found', 'Nobody has this id.');
    // Dropping the person's earlier share first keeps it at one share per person. Sharing again
    // therefore changes the permission, but also gives the share a new id and moves it to the end.
    const others = recording.shares.filter((share) => share.person !== person);
    recording.shares = [...others, { id: nextRecorderId(company), person, permission: body.permission }];
    return sharesResponse(recording);
  }),

  recordingRoute('PATCH /shares/:share', { body: z.strictObject({ permission }) }, (call) => {
    checkEditor(call);
    const share = call.recording.shares.find((each) => each.id === Number(call.params.share));
    if (!share) return refuse(404, 'share_not_found', 'It isn’t shared with them any more.');
    // Changes the share in place, so unlike sharing again it keeps its id and position.
    share.permission = call.body.permission;
    return sharesResponse(call.recording);
  }),

  recordingRoute('DELETE /shares/:share', {}, (call) => {
    checkEditor(call);
    const { recording, params } = call;
    // An id that isn't in the list removes nothing and still gets the current list, so deleting
    // twice succeeds.
    recording.shares = recording.shares.filter((share) => share.id !== Number(params.share));
    return sharesResponse(recording);
  }),

  recordingRoute('GET /share_links', {}, (call) => {
    checkEditor(call);
    const { company, recording } = call;
    const share_links = recording.links.map((link) => shareLinkPayload(company, link));
    return { share_links, public_links_enabled: true };
  }),

  recordingRoute(
    'POST /share_links',
    {
      body: z.strictObject({
        label: text.optional(),
        expires_at: z.iso.datetime().optional(),
        password: text.min(4, 'A password has at least 4 characters.').optional(),
        max_views: z.number().int().positive().optional(),
        require_email: z.boolean().optional(),
        allow_download: z.boolean().optional(),
      }),
    },
    (call) => {
      // Stands outside `handleOnce`, so the permission is checked for a repeated request as well.
      checkEditor(call);
      return handleOnce(call, () => {
        const { company, recording, body } = call;
        // Options that weren't sent become null or false here, so the link is made with a definite
        // value for each of them.
        const link = makeLink(company, recording, {
          label: body.label ?? null,
          expiresAt: body.expires_at ?? null,
          hasPassword: body.password !== undefined,
          requireEmail: body.require_email ?? false,
          allowDownload: body.allow_download ?? false,
          maxViews: body.max_views ?? null,
        });
        return new Reply(201, { share_link: shareLinkPayload(company, link) });
      });
    },
  ),

  recordingRoute('DELETE /share_links/:link', {}, (call) => {
    checkEditor(call);
    const link = call.recording.links.find((each) => each.id === Number(call.params.link));
    if (!link) return refuse(404, 'share_link_not_found', 'This link is gone.');
    // The link stays in the list with the time of its revocation. It can still be found by its id,
    // and its views still count as link plays.
    link.revokedAt = call.company.now();
  }),

  recordingRoute(
    'POST /send_to_chat',
    {
      body: z.strictObject({
        room_id: id,
        note: text.max(1000).default(''),
        link: z.enum(['company', 'anyone']).default('company'),
        client_uuid: text.optional(),
        parent_message_id: id.optional(),
        in_thread: z.boolean().default(false),
        also_send_to_channel: z.boolean().default(false),
      }),
    },
    (call) =>
      handleOnce(call, () => {
        const { company, me, recording, body } = call;
        const { room, membership } = memberRoom(company, body.room_id, me);
        // The parent is looked up in the target room, so a reply refers to a message of that room.
        const parent = body.parent_message_id ? findMessage(room, body.parent_message_id) : null;
        // Whether the message lands in a thread is derived from the parent and passed to the
        // check, so it has to be known before writing is allowed.
        checkCanWrite(room, membership, replyFields(parent).inThread);
        // `also_send_to_channel` matters only for replies; without a parent there are no placement
        // fields at all.
        const place = parent ? replyFields(parent, { alsoInRoom: body.also_send_to_channel }) : {};
        const clientUuid = body.client_uuid ?? null;
        // Not awaited, which is why the reply says "queued" and contains no message.
        void sendRecording(company, recording, { room, author: me, note: body.note, clientUuid, ...place });
        return { status: 'queued', room_id: room.id, link: body.link };
      }),
  ),
];
