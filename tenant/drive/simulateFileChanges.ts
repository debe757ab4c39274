import { hasOwnClient } from '../chat/events';
import { roomsOf } from '../chat/rooms';
import type { Company } from '../company/Company';
import { changeFile } from './changeAsColleague';
import { driveOf } from './driveOf';
import type { DriveItem } from './driveRecords';
import { shareInRoom } from './sendToChats';

const PAUSE = 75_000;
const WARM_UP = 4000;
const LINES = [
  'The numbers are from this morning.',
  'The second page is new.',
  'I have shortened the beginning.',
  'Two prices were wrong, now they are right.',
  'The stores have sent their part.',
];

/**
 * Makes simulated colleagues regularly change files that are shared with the main user, and sometimes post them in a
 * chat.
 */
export function simulateFileChanges(company: Company): void {
  const [me] = company.people.values();
  if (!me || !company.seed.apps.drive) return;
  let turn = 0;
  const change = () => {
    const shared = [...driveOf(company).drives.values()].filter(({ owner, root }) => !owner && root.grants.has(me));
    const files = shared.flatMap(({ root }) =>
      root.children.filter((item: DriveItem) => /\.(?:docx|csv)$/.test(item.name)),
    );
    const file = files[turn % files.length];
    const by = [...(file?.drive.root.grants.values() ?? [])].find(
      ({ person, role }) => person !== me && role === 'editor' && !hasOwnClient(company, person),
    );
    turn += 1;
    if (!file || !by) return;
    changeFile(company, by.person, file, { text: `${file.name}\n${LINES[turn % LINES.length]}\nVersion ${turn}` });
    const room = roomsOf(company, me).find(({ kind, members }) => kind === 'group' && members.has(by.person.id));
    if (room && turn % 3 === 1) shareInRoom(company, file, room, by.person, LINES[turn % LINES.length]);
  };
  // Creates the drives a few seconds after the start of the mock server. Otherwise, either the start or the first user
  // would have to wait for them.
  setTimeout(() => driveOf(company), WARM_UP).unref();
  setInterval(change, PAUSE).unref();
}
