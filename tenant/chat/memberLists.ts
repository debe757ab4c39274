import type { Company } from '../company/Company';
import type { Person, Room } from '../company/records';

const MAX_PEOPLE = 500;

/** One person in an imported list. */
interface Given {
  name: string;
  email: string;
  list: string;
}

interface ReadList {
  given: Given[];
  lists: string[];
  about: Record<string, string>;
}

const EMAIL = /[\w.+-]+@[\w-]+(?:\.[\w-]+)+/;
/** Matches a line like "Topic: what we do". A member list that was exported from a channel begins with such lines. */
const ABOUT = /^(channel|name|topic|description|visibility|posting|photo)\s*:\s*(.+)$/i;
const HEADER = /^(full )?(name|first name|e-?mail|employee|member)s?\b/i;

const plain = (text: string) =>
  text
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim();

/**
 * True when all cells of a line describe the same person, for example by name, e-mail address and department. Other
 * lines list several people.
 */
function isOnePerson(colleagues: readonly Colleague[], cells: string[]): boolean {
  const named = cells.map((cell) => {
    const email = EMAIL.exec(cell)?.[0].toLowerCase();
    if (email) return colleagues.filter(({ person }) => person.email.toLowerCase() === email);
    const words = plain(cell).split(' ');
    return colleagues.filter(({ name }) => words.every((word) => name.split(' ').includes(word)));
  });
  const [first = [], ...others] = named.filter((found) => found.length > 0);
  return others.every((found) => found.some((each) => first.includes(each)));
}

/** Reads one line of an imported list: spreadsheet columns, e-mail addresses, or names separated by commas. */
function peopleOfLine(colleagues: readonly Colleague[], line: string): Omit<Given, 'list'>[] {
  const cells = line.split(/\t|[,;](?![^<]*>)/).map((cell) => cell.trim());
  const addresses = line.match(new RegExp(EMAIL, 'g')) ?? [];
  const [email = ''] = addresses;
  const isRow = line.includes('\t') || (addresses.length === 1 && !line.includes('<'));
  if (isRow && addresses.length < 2 && isOnePerson(colleagues, cells)) {
    return [{ name: cells.find((cell) => !EMAIL.test(cell) && /\p{L}/u.test(cell)) ?? '', email }];
  }
  return line
    .split(/[\t,;&+]|\band\b|(?<=@[\w.-]+>?)\s+/i)
    .map((piece) => piece.trim())
    .filter(Boolean)
    .map((piece) => {
      const email = EMAIL.exec(piece)?.[0] ?? '';
      return {
        name: piece
          .replace(/<?[\w.+-]+@[\w.-]+>?/, '')
          .replaceAll('"', '')
          .trim(),
        email,
      };
    });
}

/**
 * Reads an imported text, which can contain several lists of people. A line that begins with "#" is the heading of a
 * new list.
 */
function readList(colleagues: readonly Colleague[], content: string): ReadList {
  const read: ReadList = { given: [], lists: [], about: {} };
  let list = '';
  for (const line of content.split(/\r?\n/).map((each) => each.trim())) {
    const [, key, value] = ABOUT.exec(line) ?? [];
    if (key && value) read.about[key.toLowerCase()] = value;
    else if (line.startsWith('#')) {
      list = line.replace(/^#+\s*/, '');
      read.lists.push(list);
    } else if (line && !HEADER.test(line))
      read.given.push(...peopleOfLine(colleagues, line).map((each) => ({ ...each, list })));
  }
  return read;
}

/**
 * A person in the company. `name` is in lower case and without accents, so that it can be compared with the names in an
 * imported list.
 */
interface Colleague {
  person: Person;
  name: string;
}

/**
 * Returns everyone with exactly this name. If nobody has this name, accepts a shortened first name, or only the first
 * or last name: "Len Fischer", "Lena" and "Fischer" all find "Lena Fischer".
 */
function withName(colleagues: readonly Colleague[], name: string): Colleague[] {
  const searched = plain(name);
  if (!searched) return [];
  const whole = colleagues.filter((each) => each.name === searched);
  if (whole.length > 0) return whole;
  const words = searched.split(' ');
  return colleagues.filter((each) => {
    const [first = '', ...others] = each.name.split(' ');
    return words.every((word) => first.startsWith(word) || others.includes(word));
  });
}

/**
 * Returns people whose first or last name matches an entry of an imported list. The rest of the name may be misspelled
 * in the list.
 */
function namesakes(colleagues: readonly Colleague[], name: string): Colleague[] {
  const words = plain(name).split(' ');
  if (words.length < 2) return [];
  const found = colleagues.filter((each) => {
    const parts = each.name.split(' ');
    return parts[0] === words[0] || parts.at(-1) === words.at(-1);
  });
  // If only one person has a similar name, returns nobody, because the client would select a single match without
  // asking the user.
  return found.length > 1 ? found : [];
}

const personPart = ({ id, name, title }: Person) => ({ id, name, detail: title });

/** Returns why the person can't be added to the room. Null if they can. */
function reasonAgainst(person: Person, me: Person, inRoom: Room | null): string | null {
  if (person === me) return 'You are in it anyway.';
  if (person.refusal === 'deactivated') return 'Has left the company.';
  return inRoom?.members.has(person.id) ? 'Already in this conversation.' : null;
}

/**
 * Finds the person for one entry of an imported list. `inRoom` is the room to which the people on the list will be
 * added.
 */
function rowOf(colleagues: readonly Colleague[], me: Person, inRoom: Room | null, given: Given) {
  const address = given.email.toLowerCase();
  const byEmail = address ? colleagues.filter(({ person }) => person.email.toLowerCase() === address) : [];
  const found = byEmail.length > 0 ? byEmail : withName(colleagues, given.name);
  const only = found[0]?.person;
  const told = { given: { name: given.name, email: given.email, list: given.list } };
  if (only && found.length === 1) {
    const reason = reasonAgainst(only, me, inRoom);
    return { ...told, status: reason ? 'unavailable' : 'ready', person: personPart(only), reason };
  }
  const candidates = (found.length > 0 ? found : namesakes(colleagues, given.name)).slice(0, 6).map(({ person }) => {
    const reason = reasonAgainst(person, me, inRoom);
    return { ...personPart(person), available: !reason, reason };
  });
  if (candidates.length === 0) return { ...told, status: 'not_found', reason: 'Nobody in the company has this name.' };
  const reason = found.length > 0 ? 'Several colleagues have this name.' : 'Nobody has exactly this name.';
  return { ...told, status: 'pick', candidates, reason };
}

const channelName = (name: string) => plain(name).replaceAll(' ', '-');

export function previewList(company: Company, me: Person, content: string, room: Room | null) {
  const colleagues = [...company.people.values()].map((person) => ({ person, name: plain(person.name) }));
  const { given, lists, about } = readList(colleagues, content);
  const read = given.slice(0, MAX_PEOPLE).map((each) => rowOf(colleagues, me, room, each));
  const seen = new Set<number>();
  const rows = read.filter((row) => {
    const personId = row.status === 'ready' && 'person' in row ? row.person?.id : undefined;
    if (personId === undefined) return true;
    const isNew = !seen.has(personId);
    seen.add(personId);
    return isNew;
  });
  const name = about.channel ?? about.name ?? '';
  const isForAdmins = about.posting?.toLowerCase().includes('admin');
  return {
    rows: rows.map((row, index) => ({ index, ...row })),
    counts: { found: given.length, duplicates: read.length - rows.length },
    truncated: given.length > MAX_PEOPLE,
    max_people: MAX_PEOPLE,
    lists: lists.map((list) => ({ name: list, count: rows.filter((row) => row.given.list === list).length })),
    list: {
      name,
      channel_name: channelName(name),
      description: about.topic ?? about.description ?? null,
      visibility: about.visibility?.toLowerCase() ?? null,
    },
    settings: about.posting
      ? {
          values: { im_permission: isForAdmins ? 'G' : 'B' },
          carried: [{ key: 'im_permission', setting: 'Who can post', choice: isForAdmins ? 'Admins' : 'Everyone' }],
          not_carried: about.photo
            ? [{ label: 'Photo', value: about.photo, reason: 'Pictures of other sites are not fetched here.' }]
            : [],
        }
      : null,
  };
}

export function previewRoom(me: Person, source: Room, room: Room | null) {
  const others = [...source.members.values()].map(({ person }) => person).filter((person) => person !== me);
  const rows = others.slice(0, MAX_PEOPLE).map((person, index) => {
    const reason = reasonAgainst(person, me, room);
    return {
      index,
      status: reason ? 'unavailable' : 'ready',
      given: { name: person.name },
      person: personPart(person),
      reason,
    };
  });
  return {
    rows,
    counts: { found: others.length },
    truncated: others.length > MAX_PEOPLE,
    max_people: MAX_PEOPLE,
    list: { copied_from: source.name ?? 'this group' },
  };
}
