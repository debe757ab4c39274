/*
 * Builds the object with which tests drive the mock server. Its operations take names and ids,
 * turn them into live records with the find functions, which throw if nothing matches, and pass
 * these records to the functions of the chat, calendar, drive, recorder or tasks. Planned
 * responses and outages go to the server instead. Operations that plan something only store it, so
 * they have to be called before the request, recording or file that they should affect.
 */
import { calendarOf, planEvent } from '../calendar/calendar';
import { cancelEvent, changeEvent, eventOfTitle } from '../calendar/changeEvents';
import { askApproval, cardsOf, decideCard } from '../chat/cards';
import { addReaction, deleteMessage, editMessage, sendMessage } from '../chat/changeMessages';
import { directRoom } from '../chat/changeRooms';
import { markRoomRead } from '../chat/events';
import { replyFields } from '../chat/makeMessage';
import { unreadMessages } from '../chat/rooms';
import { delaySends } from '../chat/sendQueue';
import type { Company } from '../company/Company';
import type { Message, Person, Room } from '../company/records';
import { changeFile, describeFiles, findFileNamed } from '../drive/changeAsColleague';
import { scanPlans } from '../drive/scan';
import { expireUploadSessions } from '../drive/uploadSessions';
import type { TenantServer } from '../http/TenantServer';
import { addItem, makeNote } from '../notepad/notes';
import { act, sendAsActor } from '../presence/presence';
import type { PushService } from '../push/PushService';
import { watch } from '../recorder/recorderEvents';
import { recorderOf } from '../recorder/recordings';
import { makeTaskOf } from '../tasks/taskNotice';
import { tasksOf } from '../tasks/tasks';
import type { PersonName, RoomName, TenantControl } from './TenantControl';

function findPerson(company: Company, name: PersonName): Person {
  // The comparison is exact, including upper and lower case. If two people have the same name, the
  // first one is returned, so use the e-mail address to tell them apart.
  const person = [...company.people.values()].find((each) => each.name === name || each.email === name);
  if (!person) throw new Error(`Nobody is called ${name}.`);
  return person;
}

/** Finds a room by its id or name, or else the direct chat with the person of that name. */
function findRoom(company: Company, name: RoomName, from: Person): Room {
  // Rooms take precedence over people: a room with the name of a person hides the direct chat with
  // them. The id has to be a number, because the string "101" is compared only with names.
  const room = [...company.rooms.values()].find((each) => each.id === name || each.name === name);
  // A direct chat depends on both people, which is why `from` is needed. An unknown id also ends
  // up here, so 999 fails with "Nobody is called 999."
  return room ?? directRoom(company, from, findPerson(company, String(name))).room;
}

function findMessage(company: Company, id: number): Message {
  const message = company.messages.get(id);
  if (!message) throw new Error(`There is no message ${id}.`);
  return message;
}

/**
 * Creates the operations of `TenantControl`. Operations on people, rooms and files affect the first company. Outages
 * and `answerNext` affect all companies.
 */
export function makeControl(
  companies: Company[],
  server: TenantServer,
  push: Pick<PushService, 'dropAll'>,
): TenantControl {
  // Requires at least one company. The order of the list matters, because most operations below
  // use only the first.
  const company = companies[0] as Company;
  // Separates the path, under which the response is stored, from the response itself.
  // `refuseRefresh` and `rateLimit` use this function too, so `forgetAnswers` also cancels what
  // they have planned.
  const plan: TenantControl['answerNext'] = ({ path, ...response }) => server.planned.add(path, response);

  return {
    expireAccessTokens: () => {
      for (const each of companies) each.sessions.expireAccessTokens();
    },
    // The default of 401 signs the user out. Pass a status such as 500 to simulate a temporary
    // failure after which the client can try again.
    refuseRefresh: ({ status = 401, times } = {}) => {
      const body = { error: { code: 'refresh_refused', message: 'The session can’t be renewed.' } };
      plan({ path: '/api/v1/auth/refresh', status, body, times });
    },
    answerNext: plan,
    releaseAnswers: () => server.planned.release(),
    forgetAnswers: () => server.planned.forget(),
    queueMessages: (options = {}) => delaySends(company, options),
    rateLimit: ({ path, retryAfterSeconds, times }) =>
      plan({
        path,
        times,
        status: 429,
        headers: { 'retry-after': String(retryAfterSeconds), 'x-refused-by': 'rate-limit' },
        body: { error: { code: 'rate_limited', message: 'Too many requests.' } },
      }),
    async goDown({ kind, seconds }) {
      // When the port closes, the push connections that are already open have to end as well. In
      // the other kinds of outage they stay open.
      if (kind === 'refused') push.dropAll();
      await server.goDown(kind, seconds);
    },
    comeBack: () => server.comeBack(),
    dropPushConnections: () => push.dropAll(),
    // Compares the whole path, so `*` has no special meaning here, unlike in `answerNext`.
    received: ({ path } = {}) => server.received.filter((request) => !path || request.path === path),

    sendMessage({ from, to, text, replyTo, important }) {
      const author = findPerson(company, from);
      // The author has to be found first, because `to` can be a person's name, and the room is
      // then the author's direct chat with them.
      const room = findRoom(company, to, author);
      const message = sendMessage(company, room, author, {
        text,
        ...replyFields(replyTo ? findMessage(company, replyTo) : null),
        ask: important ? 'important' : null,
      });
      return { id: message.id, roomId: room.id };
    },
    editMessage: ({ message, text }) => editMessage(company, findMessage(company, message), text),
    deleteMessage: ({ message }) => deleteMessage(company, findMessage(company, message)),
    react: ({ from, message, emoji }) =>
      addReaction(company, findMessage(company, message), findPerson(company, from), emoji),
    type({ from, in: name }) {
      const person = findPerson(company, from);
      const room = findRoom(company, name, person);
      sendAsActor(company, person, room, 'client-typing', { user_id: person.id, name: person.name });
    },
    read({ from, in: name }) {
      const person = findPerson(company, from);
      markRoomRead(company, findRoom(company, name, person), person);
    },
    unreadCount({ of, in: name }) {
      const person = findPerson(company, of);
      const room = findRoom(company, name, person);
      const membership = room.members.get(person.id);
      // Someone who isn't a member of the room has no unread messages, so the result is 0 and not
      // an error.
      return membership ? unreadMessages(room, membership).length : 0;
    },
    planProcessing({ delayMs = 1500, failure, times = 1 }) {
      // Replaces an earlier plan, even if it wasn't used up. `left` is the number of recordings
      // that it still applies to.
      recorderOf(company).plan = { delayMs, failure: failure ?? null, left: times };
    },
    watchRecording({ person, title }) {
      const recording = [...recorderOf(company).recordings.values()].find((each) => each.title === title);
      if (!recording) throw new Error(`No recording is called ${title}.`);
      watch(company, recording, findPerson(company, person), recording.seconds ?? 0);
    },
    // Changes the rules in place, so settings that aren't passed keep their values. `void` drops
    // the result of `Object.assign`, so that callers don't receive the live rules.
    setCalendar: (rules) => void Object.assign(calendarOf(company).rules, rules),
    addEvent({ from, with: guests = [], title, start, end, zone = company.seed.timeZone, repeat, joinUrl }) {
      // A start without a time makes an all-day event: "2030-05-06" has 10 characters,
      // "2030-05-06T09:00" has 16. The end isn't considered.
      const content = { title, start, end, zone, allDay: start.length === 10, joinUrl: joinUrl ?? null };
      const people = guests.map((name) => findPerson(company, name));
      return { id: planEvent(company, findPerson(company, from), people, content, repeat).id };
    },
    changeEvent({ title, day = '', to }) {
      const event = eventOfTitle(company, title);
      if (to === 'cancelled') cancelEvent(event, day);
      else changeEvent(event, day, to);
    },
    askApproval: ({ from, of, subject, needsReason }) =>
      askApproval(company, findPerson(company, from), findPerson(company, of), { subject, needsReason }),
    decideCard({ card, by, verdict }) {
      // `card` is the number that `askApproval` returned.
      const found = cardsOf(company).get(card);
      if (!found) throw new Error(`There is no card ${card}.`);
      decideCard(company, found, { by: findPerson(company, by), verdict });
    },
    sendTask({ from, to, title }) {
      const owner = findPerson(company, from);
      const note = makeNote(company, { owner, source: 'quick_note', title: 'What we said', isPlain: true });
      const item = addItem(company, note, { title, assignee: findPerson(company, to) });
      // Has to run before the return, because the item's `taskId` is read there as the id of the
      // new task.
      makeTaskOf(company, item, owner);
      return { task: item.taskId as number };
    },
    setTasks: (config) => void Object.assign(tasksOf(company).config, config),
    // Copies only plain values, with the owner reduced to a name, so the result can be sent as
    // JSON and doesn't expose the live tasks.
    tasksMade: () => tasksOf(company).tasks.map(({ id, title, owner }) => ({ id, title, owner: owner.name })),
    setPresence: ({ person, state }) => act(company, findPerson(company, person), state),

    forgetUploadSessions: () => expireUploadSessions(company),
    planScan({ delayMs = 0, result = 'clean', times = 1 }) {
      scanPlans(company).next = { delayMs, result, left: times };
    },
    // `file` is the current name and is renamed here, because `change` can contain a `name` too:
    // the new one. With file "a.txt" and name "b.txt", the file is found as "a.txt" and then
    // renamed.
    changeDriveFile({ person, file: name, ...change }) {
      const file = findFileNamed(company, name);
      changeFile(company, findPerson(company, person), file, change);
      // Read after the change, so that the first entry in `versions` is the newest version,
      // including one that this call has just added.
      return { id: file.id, driveId: file.drive.id, versionId: file.versions[0]?.id ?? 0 };
    },
    driveFiles: ({ name }) => describeFiles(company, name),
  };
}
