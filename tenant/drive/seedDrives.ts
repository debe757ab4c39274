/*
 * Turns a company's seed data into drives, folders and files in the given state. Each drive gets a
 * root folder, and `addEntry` then works down the tree, creating a parent before its children.
 * People are looked up by seed key, and ids are drawn from one counter in the state. Finally,
 * people with a password who own no seeded drive get an empty one.
 */
import { DAY_MS } from '../../common/durations';
import type { Company } from '../company/Company';
import { duration } from '../company/duration';
import type { Person } from '../company/records';
import { seedPerson } from '../company/seedPerson';
import { sizeOfContents } from './contents/writeContents';
import type { DriveRole, DriveSeed, EntrySeed } from './DriveSeed';
import type { DriveState } from './driveOf';
import type { Drive, DriveItem, DriveVersion } from './driveRecords';

const MEGABYTE = 1_048_576;
const USUAL_MEGABYTES = 200_000;

/** Creates the drives with their folders and files. The content of a file is only generated when it is first needed. */
export function seedDrives(company: Company, state: DriveState): void {
  const people = new Map<string, Person>();
  const find = (key: string): Person => {
    const person = people.get(key) ?? seedPerson(company, key);
    people.set(key, person);
    return person;
  };
  const nextId = () => {
    state.lastId += 1;
    return state.lastId;
  };
  // The person's key in the seed becomes the `Person` object itself as the key of the map, so
  // `find` must return the same object each time.
  const grantsOf = (roles: Record<string, DriveRole> = {}) =>
    new Map(Object.entries(roles).map(([key, role]) => [find(key), { id: nextId(), person: find(key), role }]));

  // Returns the newest version first, which other code relies on when it takes `versions[0]`. A
  // count of 3 gives the numbers 3, 2 and 1, each dated three days before the one above it.
  function versionsOf(seed: EntrySeed, path: string, by: Person, at: number): DriveVersion[] {
    const count = seed.versions ?? 1;
    const scan = { result: seed.scan === 'infected' ? 'infected' : 'clean', until: 0 } as const;
    return Array.from({ length: count }, (_, age) => {
      // Older versions get their number as a suffix so that their content differs: with 3
      // versions, the newest has the plain content and the others end in 2 and 1. The seed's
      // `text` applies only to the newest.
      const content = `${seed.content ?? path}${age ? ` ${count - age}` : ''}`;
      const contents = { name: seed.name, content, text: age ? undefined : seed.text };
      const size = sizeOfContents({ ...contents, size: seed.size });
      return {
        id: nextId(),
        number: count - age,
        size,
        at: at - age * 3 * DAY_MS,
        by,
        summary: age || count === 1 ? null : 'Checked the numbers again',
        scan: seed.scan === 'pending' ? { result: 'clean', until: company.now() + DAY_MS } : scan,
        blob: null,
        contents: { ...contents, size },
      };
    });
  }

  function addEntry(drive: Drive, parent: DriveItem, seed: EntrySeed, path: string, usual: Person): void {
    const by = seed.from ? find(seed.from) : usual;
    const at = company.now() - duration(seed.ago ?? '30d');
    const own = `${path}/${seed.name}`;
    // Starts from an empty folder for the default fields, then overrides what differs. An entry
    // with `entries`, even an empty list, is a folder and has no versions.
    const item: DriveItem = {
      ...emptyFolder(nextId(), drive, parent, seed.name, by, at),
      kind: seed.entries ? 'folder' : 'file',
      createdAt: at - 20 * DAY_MS,
      trashedAt: seed.trashed ? company.now() - duration(seed.trashed) : null,
      versions: seed.entries ? [] : versionsOf(seed, own, by, at),
      grants: grantsOf(seed.shares),
    };
    parent.children.push(item);
    state.items.set(item.id, item);
    // Children without their own `from` are attributed to the person of this folder.
    for (const entry of seed.entries ?? []) addEntry(drive, item, entry, own, by);
  }

  function addDrive(seed: DriveSeed): void {
    const owner = seed.owner ? find(seed.owner) : null;
    const keeper = owner ?? find(Object.keys(seed.members ?? {})[0] ?? '');
    // The drive and its root refer to each other, so the drive is created without a root first.
    // The cast hides the missing field until the next statement fills it.
    const drive = {
      id: nextId(),
      name: seed.name,
      owner,
      quota: (seed.megabytes ?? USUAL_MEGABYTES) * MEGABYTE,
    } as Drive;
    drive.root = emptyFolder(nextId(), drive, null, seed.name, keeper, company.now());
    drive.root.everybody = seed.everybody ?? null;
    // The owner is spread last, so they are a manager even if `members` gives them another role.
    drive.root.grants = grantsOf({ ...seed.members, ...(seed.owner && { [seed.owner]: 'manager' }) });
    state.drives.set(drive.id, drive);
    for (const entry of seed.entries) addEntry(drive, drive.root, entry, seed.name, keeper);
  }

  const seeds = company.seed.drives?.() ?? [];
  for (const seed of seeds) addDrive(seed);
  const owners = new Set(seeds.map(({ owner }) => owner));
  for (const [key, { name, password }] of Object.entries(company.seed.people)) {
    // Everyone who can sign in has their own drive.
    if (password && !owners.has(key)) addDrive({ name, owner: key, entries: [] });
  }
}

export function emptyFolder(
  id: number,
  drive: Drive,
  parent: DriveItem | null,
  name: string,
  by: Person,
  at: number,
): DriveItem {
  // Each call makes new maps and arrays, so no two items share their children, grants or links.
  return {
    id,
    drive,
    parent,
    name,
    kind: 'folder',
    createdAt: at,
    updatedAt: at,
    owner: by,
    updatedBy: by,
    trashedAt: null,
    versions: [],
    children: [],
    isSorted: false,
    grants: new Map(),
    everybody: null,
    links: [],
    openedAt: new Map(),
  };
}
