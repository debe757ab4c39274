/*
 * Builds a company's records from its seed: people first, then rooms, then the messages of all
 * rooms in order of time, and last the read marks, saves and other data that refer to them. People
 * and chat records draw ids from the company's one counter, so the order of these steps decides
 * the ids. Keys in the seed become `Person` records through a lookup that throws for an unknown
 * key, and a reply finds its parent by the identity of the parent's seed object.
 */
import type { CompanySeed, MessageSeed, RoomSeed } from '../CompanySeed';
import { cardPayload, makeCard } from '../chat/cards';
import { draftsOf } from '../chat/drafts';
import { makeMessage, replyFields } from '../chat/makeMessage';
import { makeRoom } from '../chat/makeRoom';
import { makePoll, pollExtras } from '../chat/polls';
import { addReminder } from '../chat/reminders';
import { saves } from '../chat/saves';
import { seedFile } from '../files/seedFile';
import { seedNotes } from '../notepad/seedNotes';
import { act } from '../presence/presence';
import { seededRecordingId } from '../recorder/recordings';
import { seedRecordings } from '../recorder/seedRecordings';
import { noticeByTitle } from '../tasks/taskNotice';
import type { Company } from './Company';
import { duration } from './duration';
import type { Message, Person, Room } from './records';

interface PlannedMessage {
  room: Room;
  seed: MessageSeed;
  root: MessageSeed | null;
  at: number;
}

/**
 * Creates the company's sample data. Messages of all rooms are created in the order of their time, because newer
 * messages must have higher ids.
 */
export function fillCompany(company: Company): void {
  const { seed } = company;
  const people = new Map(Object.entries(seed.people).map(([key, person]) => [key, addPerson(company, person)]));
  const find = (key: string): Person => {
    const person = people.get(key);
    if (!person) throw new Error(`The seed has no person ${key}.`);
    return person;
  };

  // People set apart are left out here, but a room can still list them by key.
  const everybody = [...people].filter(([key]) => !seed.people[key]?.isApart).map(([, person]) => person);

  // People get ids from 1, and rooms follow from 101. The skip can only raise the counter, so no
  // id is given twice.
  company.skipIdsTo(100);
  const plans: PlannedMessage[] = [];
  for (const roomSeed of seed.rooms) {
    const room = addRoom(company, roomSeed, roomSeed.members === 'everybody' ? everybody : roomSeed.members.map(find));
    for (const message of roomSeed.messages) {
      for (const each of [message, ...(message.replies ?? [])]) {
        const root = each === message ? null : message;
        // A reply's `ago` also counts back from now, not from its parent. "1d 2h" is 86,400,000 +
        // 7,200,000 = 93,600,000 ms.
        plans.push({ room, seed: each, root, at: company.now() - duration(each.ago) });
      }
    }
  }

  company.skipIdsTo(seed.firstMessageId ?? 1000);
  const made = new Map<MessageSeed, Message>();
  // Must follow the creation of the rooms, because the writer collects their names once, here.
  const toMarkup = markupWriter(company, find, people);
  // The sort is stable, so a reply with the same time as its message still comes after it.
  for (const plan of plans.sort((one, other) => one.at - other.at)) {
    const parent = plan.root ? made.get(plan.root) : null;
    // Null stands for a message outside a thread, undefined for a parent that isn't made yet. If a
    // message is "1h" old and its reply "2h", the reply comes first and throws.
    if (parent === undefined) throw new Error(`A reply in the seed is older than its message: ${plan.seed.text}`);
    made.set(plan.seed, addMessage(company, plan, parent, find, toMarkup));
  }
  settleReads(company);
  keepMessages(company, made);
  seedRecordings(company);
  seedNotes(company);
  for (const [key, person] of people) act(company, person, seed.people[key]?.presence ?? 'offline');
  // Ids given later start at 10,001, unless the seed has used more, so small changes to the seed
  // don't shift them.
  company.skipIdsTo(10_000);
}

function addPerson(company: Company, seed: CompanySeed['people'][string]): Person {
  const person: Person = {
    id: company.nextId(),
    name: seed.name,
    email: seed.email,
    title: seed.title,
    password: seed.password ?? null,
    refusal: seed.refusal ?? null,
    admin: seed.admin ?? false,
    portrait: seed.portrait ?? null,
    timeZone: seed.timeZone ?? company.seed.timeZone,
    shift: seed.shift ?? null,
    status: seed.status
      ? { ...seed.status, expiresAt: null, dndUntil: null, updatedAt: company.now() - duration('2h') }
      : null,
  };
  company.people.set(person.id, person);
  return person;
}

function addRoom(company: Company, seed: RoomSeed, people: Person[]): Room {
  const room = makeRoom(company, people as [Person, ...Person[]], {
    kind: seed.kind === 'note' ? 'direct' : seed.kind,
    noteToSelf: seed.kind === 'note',
    name: seed.name ?? null,
    topic: seed.topic ?? null,
    look: seed.look ? { ...seed.look, source: 'chosen' } : null,
    isPublic: seed.kind === 'channel' && !seed.private,
    archivedAt: seed.archived ? company.now() - duration('20d') : null,
    createdAt: company.now() - duration('400d'),
  });
  for (const membership of room.members.values()) membership.joinedAt = room.createdAt;
  return room;
}

function addMessage(
  company: Company,
  { room, seed, at }: PlannedMessage,
  parent: Message | null,
  find: (key: string) => Person,
  toMarkup: (text: string) => string,
): Message {
  const author = find(seed.from);
  const text = toMarkup(seed.text);
  const poll = seed.poll
    ? makePoll(company, {
        question: text,
        options: seed.poll.options,
        allowMultiple: seed.poll.allowMultiple ?? false,
        author,
      })
    : null;
  // Turns the voters per option into options per voter. If ann voted for options 0 and 1 and bob
  // only for 1, the result is [0, 1] for ann and [1] for bob.
  for (const [option, keys] of seed.poll?.votes.entries() ?? []) {
    for (const voter of keys.map(find)) poll?.votes.set(voter, [...(poll.votes.get(voter) ?? []), option]);
  }
  const card = seed.card && makeCard(company, seed.card);
  const message = makeMessage(company, room, author, {
    text,
    createdAt: at,
    editedAt: seed.edited ? at + duration('2m') : null,
    ask: seed.ask ?? null,
    ...replyFields(parent),
    reactions: new Map(
      Object.entries(seed.reactions ?? {}).map(([emoji, keys]) => [emoji, keys.map((key) => find(key).id)]),
    ),
    files: (seed.files ?? []).map((file) => seedFile(company, file)),
    pinned: seed.pinned ? { at: at + duration('5m'), by: author } : null,
    system: seed.system ?? null,
    linkPreview: seed.preview ? linkPreview(seed.preview) : null,
    // As a function, this reads the poll and card when it is called, and the poll part can depend
    // on the viewer. Parts that the seed lacks add no keys.
    extras: (viewer) => ({
      ...(poll && pollExtras(poll)(viewer)),
      ...(card && { card: cardPayload(card) }),
      ...(seed.task && noticeByTitle(company, seed.task)),
      ...(seed.transcript && { transcript: { status: 'completed', text: seed.transcript } }),
      ...(seed.recording && { recorder_recording_id: seededRecordingId(seed.recording) }),
    }),
  });
  // The links back can only be set now, because the message needed the poll and card first.
  if (poll) poll.message = message;
  if (card) card.message = message;
  return message;
}

const linkPreview = ({ site, ...preview }: NonNullable<MessageSeed['preview']>) => ({ ...preview, site_name: site });

function markupWriter(company: Company, find: (key: string) => Person, people: Map<string, Person>) {
  const channels = new Map([...company.rooms.values()].map((room) => [room.name, room]));
  return (text: string) =>
    text
      .replace(/@([a-z]+)\b/g, (written, key) =>
        people.has(key) ? `@[${find(key).name}](mention:${find(key).id})` : written,
      )
      .replace(/#([\w-]+)/g, (written, name) => {
        const room = channels.get(name);
        return room ? `#[${name}](channel:${room.id})` : written;
      });
}

/**
 * Marks all messages as read, except those that the seed leaves unread for the main user. Also applies the seed's pins,
 * mutes, drafts and deleted rooms.
 */
function settleReads(company: Company): void {
  const [first] = company.people.values();
  // Pairs rooms with their seeds by position. This works because the map keeps the order in which
  // `fillCompany` added them.
  for (const [index, room] of [...company.rooms.values()].entries()) {
    const seed = company.seed.rooms[index];
    const shown = room.messages.filter((message) => !message.threadOnly);
    for (const membership of room.members.values()) membership.lastReadId = room.messages.at(-1)?.id ?? 0;
    const own = first && room.members.get(first.id);
    if (!own || !seed) continue;
    // With 5 shown messages and 2 unread, `at(-3)` is the third, so the last two stay unread. If
    // `unread` is 5 or more, there is no such message, and 0 leaves all of them unread.
    if (seed.unread) own.lastReadId = shown.at(-seed.unread - 1)?.id ?? 0;
    if (seed.pinned) own.pinnedAt = company.now() - duration('30d');
    if (seed.muted) own.muted = { until: null };
    if (seed.draft) {
      const updatedAt = new Date(company.now()).toISOString();
      draftsOf(company, first).set(room, { body: seed.draft, mention_user_ids: [], updated_at: updatedAt });
    }
    // Only marks the room, which stays in `company.rooms`. `findRoom` and `roomsOf` then skip it.
    if (seed.deleted) room.deleted = { at: company.now() - duration(seed.deleted), by: room.createdBy };
  }
}

function keepMessages(company: Company, made: ReadonlyMap<MessageSeed, Message>): void {
  const [first] = company.people.values();
  if (!first) return;
  for (const [seed, message] of made) {
    const kept = { person: first, message, savedAt: message.createdAt };
    if (seed.saved) saves(company).add({ id: company.nextId(), ...kept });
    // Unlike `ago`, `remindIn` counts forward from now.
    if (seed.remindIn) addReminder(company, first, message, company.now() + duration(seed.remindIn));
  }
}
