/*
 * Manages who has access to a note or notebook, finds people to share with, and sends notes to a
 * chat. The member operations work on a `ShareTarget`, which selects the URL; the variants that
 * take a plain note ID wrap it in such a target and delegate. Responses are converted to the app's
 * own records, and most unreadable ones turn into empty lists or null instead of errors. An empty
 * result therefore doesn't prove that the server has nothing.
 */
import { isRecord } from '../../../../common/isRecord';
import { buildQuery } from '../../../server/chatService/serviceAnswers';
import { aiNotepadV1 } from '../../../server/endpoints/aiNotepadV1';
import { chatV1 } from '../../../server/endpoints/chatV1';
import type { Id } from '../../../server/endpoints/pathParts';
import { isMissingOrForbidden } from '../../../server/isMissingOrForbidden';
import {
  attendeesResponse,
  type ChatSection,
  type MemberRole,
  type MemberRoster,
  type NotepadMember,
  rosterResponse,
  SendToChatReceipt,
  type ShareCandidate,
  type ShareTarget,
  type SuggestedChat,
  suggestedChatResponse,
  toNotebookReader,
  toNotepadMember,
} from '../../records/sharingRecords';
import {
  idempotencyHeaders,
  operation,
  type Repeatable,
  rawOperation,
  read,
  type Token,
  usableKey,
  writeUntilKnown,
} from '../notepadRequest';
import { fittingResponse, validateAnswer } from '../validateAnswer';

/**
 * Every kind other than 'notebook' uses the URLs for notes. `memberPath` below must make the same
 * choice, or a member would be listed at one place and changed at another.
 */
const membersPath = ({ kind, id }: ShareTarget) =>
  kind === 'notebook' ? aiNotepadV1.notebookMembers(id) : aiNotepadV1.members(id);
const memberPath = ({ kind, id }: ShareTarget, userId: Id) =>
  kind === 'notebook' ? aiNotepadV1.notebookMember(id, userId) : aiNotepadV1.member(id, userId);

const noteTarget = (id: Id): ShareTarget => ({ kind: 'note', id });

/**
 * Returns the role that is sent to the server. Any role other than "editor" becomes "viewer", because nobody can be
 * made an owner.
 */
const grantedRole = (role?: MemberRole) => (role === 'editor' ? 'editor' : 'viewer');

/**
 * Accepts both forms of response: the member itself, or an object with the member in its field
 * `member`.
 */
const memberIn = (response: unknown): NotepadMember =>
  toNotepadMember(isRecord(response) && 'member' in response ? response.member : response);

export const getMemberRoster = operation(
  'getMembers',
  async (token: Token, target: ShareTarget): Promise<MemberRoster> => {
    const roster = fittingResponse(rosterResponse, await read(token, membersPath(target)), 'getMemberRoster');
    // `notebookReaders` is null when the server sent no such list, which differs from an empty
    // list. `members` has no such distinction: it is also empty when the response doesn't fit.
    return {
      members: roster?.members.map(toNotepadMember) ?? [],
      notebookReaders: roster?.notebook_readers?.map(toNotebookReader) ?? null,
      notebook: roster?.notebook ?? null,
    };
  },
);

/**
 * Returns only the direct members of a note. People who can read it through its notebook are
 * dropped here; use `getMemberRoster` to get them.
 */
export const getMembers = async (token: Token, id: Id): Promise<NotepadMember[]> =>
  (await getMemberRoster(token, noteTarget(id))).members;

/**
 * `addTargetMember` sends only the user ID and the role. The name and email stay on this side.
 */
export interface NewMember extends Repeatable {
  userId: Id;
  role?: MemberRole;
  name?: string;
  email?: string;
}

export const addTargetMember = operation(
  'addMember',
  async (token: Token, target: ShareTarget, { userId, role, idempotencyKey }: NewMember) => {
    // An ID can be text, but this request sends a number: userId '42' without a role becomes `{
    // user_id: 42, role: 'viewer' }`.
    const body = { user_id: Number(userId), role: grantedRole(role) };
    const headers = idempotencyHeaders(idempotencyKey);
    return memberIn(await writeUntilKnown(token, 'POST', membersPath(target), { body, headers }));
  },
);

export const addMember = (token: Token, id: Id, member: NewMember) => addTargetMember(token, noteTarget(id), member);

export const updateTargetMemberRole = operation(
  'updateMemberRole',
  async (token: Token, target: ShareTarget, userId: Id, role: MemberRole) =>
    memberIn(await writeUntilKnown(token, 'PATCH', memberPath(target, userId), { body: { role: grantedRole(role) } })),
);

export const updateMemberRole = (token: Token, id: Id, userId: Id, role: MemberRole) =>
  updateTargetMemberRole(token, noteTarget(id), userId, role);

/**
 * Returns the server's response unchecked, unlike the other member operations.
 */
export const removeTargetMember = operation('removeMember', (token: Token, target: ShareTarget, userId: Id) =>
  writeUntilKnown(token, 'DELETE', memberPath(target, userId)),
);

export const removeMember = (token: Token, id: Id, userId: Id) => removeTargetMember(token, noteTarget(id), userId);

interface AttendeesShared {
  added: NotepadMember[];
  skipped: NotepadMember[];
  message: string | null;
}

export const shareWithAttendees = operation(
  'shareWithAttendees',
  async (token: Token, id: Id, { idempotencyKey }: Repeatable = {}): Promise<AttendeesShared> => {
    const headers = idempotencyHeaders(idempotencyKey);
    const response = await writeUntilKnown(token, 'POST', aiNotepadV1.membersAttendees(id), { headers });
    const shared = fittingResponse(attendeesResponse, response, 'shareWithAttendees');
    // Two empty lists and a null message can also mean that the response was unreadable, so they
    // don't prove that nobody was added.
    return {
      added: shared?.added.map(toNotepadMember) ?? [],
      skipped: shared?.skipped.map(toNotepadMember) ?? [],
      message: shared?.message ?? null,
    };
  },
);

/**
 * Never throws on odd data: a value that isn't an object gives a person with an empty ID and name.
 * A numeric ID such as 7 becomes '7'.
 */
function toShareCandidate(value: unknown): ShareCandidate {
  const person = isRecord(value) ? value : {};
  // The email and picture are left out entirely when they aren't text, because spreading false
  // adds no field.
  return {
    user_id: String(person.id ?? ''),
    name: typeof person.name === 'string' ? person.name : '',
    ...(typeof person.email === 'string' && { email: person.email }),
    ...(typeof person.avatar_url === 'string' && { avatar_url: person.avatar_url }),
  };
}

/** Returns colleagues with whom a note can be shared. Errors are passed on unchanged. */
export const searchShareCandidates = rawOperation(
  'searchShareCandidates',
  async (token: Token, query: string): Promise<ShareCandidate[]> => {
    // Blank input is answered without a request. The trimming is only for this test; the query
    // itself is passed on with its spaces.
    if (!query.trim()) return [];
    const response = await read(token, chatV1.usersSearch + buildQuery({ q: query }));
    const results = isRecord(response) ? response.results : null;
    return Array.isArray(results) ? results.map(toShareCandidate) : [];
  },
);

export interface ChatDelivery {
  room_id: number;
  sections?: ChatSection[];
  client_uuid?: string;
}

/** The idempotency key is sent in the body instead of a header, because it becomes the ID of the chat message. */
export const sendToChat = operation(
  'sendToChat',
  async (token: Token, id: Id, delivery: ChatDelivery, { idempotencyKey }: Repeatable = {}) => {
    // Placed after the spread so that it replaces the field from `delivery`. A `client_uuid` given
    // by the caller wins over the idempotency key.
    const body = { ...delivery, client_uuid: delivery.client_uuid ?? usableKey(idempotencyKey) };
    const response = await writeUntilKnown(token, 'POST', aiNotepadV1.sendToChat(id), { body });
    return validateAnswer(SendToChatReceipt, response, 'sendToChat');
  },
);

/** Returns the chat in which the meeting's attendees talk. Null when there is none that the user can see. */
export const getSuggestedChat = operation(
  'getSuggestedChat',
  async (token: Token, id: Id): Promise<SuggestedChat | null> => {
    let response: unknown;
    try {
      response = await read(token, aiNotepadV1.suggestedChat(id), true);
    } catch (failure) {
      // A missing or forbidden chat is an ordinary result here. Other failures are thrown again
      // and reach the `operation` wrapper.
      if (isMissingOrForbidden(failure)) return null;
      throw failure;
    }
    if (response == null) return null;
    return (
      fittingResponse(suggestedChatResponse, response, 'getSuggestedChat', 'unexpected response shape')?.chat ?? null
    );
  },
);
