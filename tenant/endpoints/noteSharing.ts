/*
 * Shares notes and notebooks with colleagues, sends a note to a chat, suggests a fitting room, and
 * links a note to an account. One function builds the member endpoints for both notes and
 * notebooks from a lookup and two callbacks. The other endpoints work on a single note, and those
 * that change it call checkCanEdit first. Changes are made in place on the company's objects, and
 * readers are notified after them.
 */
import { randomUUID } from 'node:crypto';
import { setTimeout as wait } from 'node:timers/promises';
import { z } from 'zod';
import { sendMessage } from '../chat/changeMessages';
import { memberRoom, roomsOf } from '../chat/rooms';
import type { Company } from '../company/Company';
import type { Person } from '../company/records';
import { id, text } from '../http/fields';
import { handleOnce } from '../http/handleOnce';
import { refuse } from '../http/refuse';
import { type Route, route, type SignedInCall } from '../http/route';
import { accountPayload, accounts, activityPayload } from '../notepad/accounts';
import { notifyNoteReaders, notifyNoteRemoved, touch } from '../notepad/noteEvents';
import { memberPayload, noteDetail } from '../notepad/notePayload';
import { checkCanEdit, noteRoute } from '../notepad/noteRoute';
import { findNote, findNotebook, type Note, type Notebook, nextNotepadId, readersOf, roleIn } from '../notepad/notes';

/**
 * The roles that can be given. 'owner' is none of them, because it follows from the `owner` field
 * of the note or notebook.
 */
const role = z.enum(['editor', 'viewer']);

/**
 * The owner is not kept among the members and is therefore put in front of them.
 */
const rosterOf = (company: Company, { owner, members }: Note | Notebook) => [
  memberPayload(company, owner, 'owner'),
  ...[...members].map(([person, given]) => memberPayload(company, person, given)),
];

const findPerson = ({ company }: SignedInCall, personId: number): Person =>
  company.people.get(personId) ?? refuse(422, 'user_not_found', 'There is no such person.');

/**
 * What differs between notes and notebooks. `path` has to contain the parameter that `find` reads,
 * and `find` has to refuse callers who may not open the object, because the list of members makes
 * no further check.
 */
interface Shared {
  path: string;
  find: (call: SignedInCall) => Note | Notebook;
  onAdded: (company: Company, shared: Note | Notebook) => void;
  /**
   * Called when the person is already gone from the members, so it can find out which access is
   * left to them.
   */
  onRemoved: (company: Company, shared: Note | Notebook, person: Person) => void;
}

/** Creates the endpoints for sharing, which are the same for notes and notebooks. */
function memberRoutes({ path, find, onAdded, onRemoved }: Shared): Route[] {
  // Looks the object up first, so a caller who can't open it gets the error of `find` and not the
  // one about ownership.
  const findOwn = (call: SignedInCall) => {
    const shared = find(call);
    if (shared.owner !== call.me) refuse(403, 'insufficient_permissions', 'Only its owner may share it.');
    return shared;
  };
  // An id that belongs to nobody, or is no number, ends in the 422 of findPerson. A person who
  // exists but is no member gives the 404 here. The owner is no member either, so their role can't
  // be changed or removed this way.
  const findMember = (call: SignedInCall, shared: Note | Notebook): Person => {
    const person = findPerson(call, Number(call.params.member));
    return shared.members.has(person) ? person : refuse(404, 'not_found', 'They are no member.');
  };
  return [
    route(`GET ${path}/members`, {}, (call) => {
      const shared = find(call);
      // Only notes have the property `notebook`, which tells the two types apart. For a notebook,
      // and for a note outside of any notebook, the value is null, and spreading null below adds
      // no fields.
      const notebook = 'notebook' in shared ? shared.notebook : null;
      const readers = notebook ? [notebook.owner, ...notebook.members.keys()] : [];
      return {
        members: rosterOf(call.company, shared),
        ...(notebook && {
          notebook: { id: notebook.id, title: notebook.title },
          notebook_readers: readers.map((person) => ({ user_id: person.id, name: person.name, email: person.email })),
        }),
      };
    }),

    route(`POST ${path}/members`, { body: z.strictObject({ user_id: id, role }) }, (call) => {
      const shared = findOwn(call);
      const person = findPerson(call, call.body.user_id);
      // The checks stand outside of handleOnce, so a repeated call has to pass them as well.
      return handleOnce(call, () => {
        // Adding the owner leaves the map alone, so that they don't appear twice in the list, and
        // answers with the role 'owner'. For somebody who is a member already, this replaces the
        // role.
        if (person !== shared.owner) shared.members.set(person, call.body.role);
        onAdded(call.company, shared);
        return { member: memberPayload(call.company, person, person === shared.owner ? 'owner' : call.body.role) };
      });
    }),

    route(`PATCH ${path}/members/:member`, { body: z.strictObject({ role }) }, (call) => {
      const shared = findOwn(call);
      const person = findMember(call, shared);
      shared.members.set(person, call.body.role);
      onAdded(call.company, shared);
      return { member: memberPayload(call.company, person, call.body.role) };
    }),

    // Members can remove themselves. Only the owner can remove other members.
    route(`DELETE ${path}/members/:member`, {}, (call) => {
      // For oneself it is enough to be able to open the object. An owner who names themselves
      // passes this line, but then fails in findMember.
      const shared = Number(call.params.member) === call.me.id ? find(call) : findOwn(call);
      const person = findMember(call, shared);
      shared.members.delete(person);
      onRemoved(call.company, shared, person);
      return { removed: true };
    }),
  ];
}

/**
 * Milliseconds between the reply to the client and the message in the room.
 */
const DELIVERY_MS = 400;
const chatSection = z.enum(['summary', 'insights', 'action_items']);

/** Returns the chosen sections of a note as the text of a chat message, with a link to the note. */
function chatText(company: Company, { title, writeUp, items, id: noteId }: Note, sections: readonly string[]): string {
  const parts = [
    `📝 **${title ?? 'Untitled note'}**`,
    sections.includes('summary') ? writeUp?.summary : null,
    sections.includes('insights') ? writeUp?.decisions.map((line) => `- ${line}`).join('\n') : null,
    sections.includes('action_items')
      ? items.map((item) => `- ${item.doneAt ? '☑' : '☐'} ${item.title}`).join('\n')
      : null,
    `${company.address}/apps/ai-notepad/meetings/${noteId}`,
  ];
  // Sections that were not chosen, are missing or have no lines are null, undefined or '', and are
  // dropped here, so they leave no gap. With only the summary chosen, the text has three parts,
  // namely title, summary and link, with an empty line between them.
  return parts.filter(Boolean).join('\n\n');
}

export const noteSharing = [
  ...memberRoutes({
    path: '/api/v1/ai_notepad/meetings/:note',
    // Since this lookup returns only notes, the casts to Note in the callbacks below hold.
    find: ({ company, me, params }) => findNote(company, params.note, me),
    onAdded: (company, note) => notifyNoteReaders(company, note as Note),
    onRemoved: (company, note, person) => {
      // A person who was removed from the note may still have a role in it in another way, for
      // example through its notebook. Only somebody without any role left is told that the note is
      // gone.
      if (!roleIn(note as Note, person)) notifyNoteRemoved(company, note as Note, [person]);
    },
  }),
  ...memberRoutes({
    path: '/api/v1/ai_notepad/notebooks/:notebook',
    find: ({ company, me, params }) => findNotebook(company, params.notebook, me),
    onAdded: () => {},
    onRemoved: () => {},
  }),

  noteRoute('POST /members/attendees', { body: z.strictObject({}) }, (call) => {
    checkCanEdit(call);
    const { company, note } = call;
    return handleOnce(call, () => {
      const people = [...company.people.values()];
      // An invitee whose address belongs to nobody in the company gives an empty list, which
      // flatMap drops. The addresses have to be equal to the letter.
      const known = note.invitees.flatMap(({ email }) => people.find((person) => person.email === email) ?? []);
      // People who can read the note already are left out, because setting them to 'viewer' would
      // take the role of editor from some. If Ana reads the note, Ben doesn't and a third address
      // is unknown, then Ben is added, Ana is skipped and the address is unmatched.
      const added = known.filter((person) => !readersOf(note).includes(person));
      for (const person of added) note.members.set(person, 'viewer');
      notifyNoteReaders(company, note);
      const payload = (person: Person) => memberPayload(company, person, 'viewer');
      return {
        added: added.map(payload),
        skipped: known.filter((person) => !added.includes(person)).map(payload),
        unmatched: note.invitees.map(({ email }) => email).filter((email) => !known.some((one) => one.email === email)),
        message: added.length === 0 ? 'Everybody who was invited can read this note already.' : null,
      };
    });
  }),

  noteRoute(
    'POST /send_to_chat',
    {
      body: z.strictObject({
        room_id: id,
        sections: z.array(chatSection).default(['summary', 'insights', 'action_items']),
        client_uuid: text.optional(),
      }),
    },
    ({ company, me, note, body }) => {
      const { room } = memberRoom(company, body.room_id, me);
      // Without an id from the client, a random one is used, so each such call sends a message of
      // its own. The reply then says null and doesn't reveal the random id.
      const clientUuid = body.client_uuid ?? randomUUID();
      const isSent = room.messages.some((message) => message.clientUuid === clientUuid);
      if (!isSent) {
        // The reply doesn't wait for the delivery. The text is put together only when the time is
        // up, so it contains changes made to the note in between. With `ref: false`, the timer
        // doesn't keep the process running.
        void wait(DELIVERY_MS, undefined, { ref: false }).then(() =>
          sendMessage(company, room, me, { text: chatText(company, note, body.sections), clientUuid }),
        );
      }
      const told = { room_id: room.id, meeting_id: note.id, sections: body.sections };
      return { status: 'queued', ...told, client_uuid: body.client_uuid ?? null };
    },
  ),

  noteRoute('GET /suggested_chat', {}, ({ company, me, note }) => {
    const readers = readersOf(note);
    // Invitees and readers often overlap, and the set counts each address once.
    const invited = new Set([...note.invitees.map(({ email }) => email), ...readers.map(({ email }) => email)]);
    const shared = (room: (typeof rooms)[number]) =>
      [...room.members.values()].filter(({ person }) => person !== me && invited.has(person.email)).length;
    const rooms = roomsOf(company, me).filter(({ noteToSelf }) => !noteToSelf);
    // Ranks rooms by the share of their members who have to do with the note, not by the number. A
    // group of 4 with 3 of them (0.75) beats a channel of 20 with 5 (0.25). The user counts in the
    // size but not among the shared, so no room reaches 1. Equal rooms keep the order of roomsOf.
    const [best] = rooms.toSorted((one, other) => shared(other) / other.members.size - shared(one) / one.members.size);
    // The best room can still have nobody in common with the note, and then no room is suggested.
    if (!best || shared(best) === 0) return { chat: null };
    const people = [...best.members.values()].map(({ person }) => person);
    return {
      chat: {
        room_id: best.id,
        name: best.name ?? people.find((person) => person !== me)?.name ?? '',
        kind: best.kind,
        member_count: people.length,
        audience: { total: people.length, can_open_note: people.filter((person) => readers.includes(person)).length },
      },
    };
  }),

  route(
    'GET /api/v1/ai_notepad/meetings/linkable_accounts',
    { query: z.strictObject({ q: text.default('') }) },
    ({ query }) => ({
      accounts: accounts.filter(({ name, domain }) =>
        `${name} ${domain}`.toLowerCase().includes(query.q.toLowerCase()),
      ),
    }),
  ),

  noteRoute('POST /account', { body: z.strictObject({ crm_account_id: id }) }, (call) => {
    checkCanEdit(call);
    const { company, me, note, body } = call;
    // Checked before the note is changed, so an unknown account leaves the present link in place.
    if (!accountPayload(body.crm_account_id)) refuse(404, 'not_found', 'There is no such account.');
    note.accountId = body.crm_account_id;
    touch(company, note);
    return { meeting: noteDetail(company, note, me) };
  }),

  noteRoute('DELETE /account', {}, (call) => {
    checkCanEdit(call);
    const { company, me, note } = call;
    note.accountId = null;
    touch(company, note);
    return { meeting: noteDetail(company, note, me) };
  }),

  noteRoute('POST /activity', { body: z.strictObject({ crm_account_id: id.optional() }) }, (call) => {
    checkCanEdit(call);
    const { company, note, body } = call;
    // Without an account in the call, the one that is linked already is used. The call fails only
    // if there is neither.
    note.accountId = body.crm_account_id ?? note.accountId;
    if (note.accountId === null) return refuse(422, 'account_required', 'Choose an account first.');
    // Read before the next line fills the activity in. A second call keeps the id and time of the
    // first activity and reports `already_logged`.
    const wasLogged = note.activity !== null;
    note.activity ??= { id: nextNotepadId(company), at: company.now() };
    touch(company, note);
    return { activity: activityPayload(company, note), already_logged: wasLogged };
  }),
];
