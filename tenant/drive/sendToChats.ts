import { sendMessage } from '../chat/changeMessages';
import { capabilities } from '../chat/roomPayload';
import { memberRoom } from '../chat/rooms';
import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import type { Person, Room } from '../company/records';
import { kindOf } from './contents/fileKinds';
import { hasDriveRole, roleOn, withParentFolders } from './driveAccess';
import { nextDriveId } from './driveOf';
import { itemAddress } from './drivePayloads';
import type { DriveItem } from './driveRecords';

const withoutAccess = (item: DriveItem, room: Room): Person[] =>
  [...room.members.values()].map(({ person }) => person).filter((person) => !roleOn(item, person));

/** Returns how many members of a chat can't open the file or folder, and whether the user can give them access. */
export function reachOf(item: DriveItem, room: Room, me: Person) {
  const managers = [...withParentFolders(item)].flatMap(({ grants }) => [...grants.values()]);
  return {
    room_id: room.id,
    missing_count: withoutAccess(item, room).length,
    can_grant: hasDriveRole(item, me, 'manager'),
    manager_name: managers.find(({ role }) => role === 'manager')?.person.name ?? item.owner.name,
  };
}

/** Posts a link to a file or folder in a chat. Clients show the link as a card. */
export function shareInRoom(company: Company, item: DriveItem, room: Room, me: Person, note = ''): void {
  const text = [item.name, note.trim(), itemAddress(company, item)].filter(Boolean).join('\n\n');
  const file = {
    id: item.id,
    drive_id: item.drive.id,
    name: item.name,
    byte_size: item.versions[0]?.size ?? 0,
    content_type: item.kind === 'file' ? kindOf(item.name).type : null,
  };
  sendMessage(company, room, me, { text, extras: () => ({ drive_file: file }) });
}

interface Sending {
  rooms: string[];
  note: string;
  grantAccess: boolean;
  requestId: string;
}

/**
 * Rooms to which a request has already sent the file or folder. If the client repeats the request, these rooms don't
 * get a second message.
 */
const reached = perCompany(() => new Set<string>());

export function sendToChats(company: Company, item: DriveItem, me: Person, sending: Sending) {
  const sent: { room_id: string }[] = [];
  const refused: { room_id: string; reason: string }[] = [];
  for (const roomId of sending.rooms) {
    const { room, membership } = memberRoom(company, roomId, me);
    const key = `${me.id} ${sending.requestId} ${room.id}`;
    if (!capabilities(room, membership).can_send_im) {
      refused.push({ room_id: roomId, reason: 'You can’t send messages here.' });
      continue;
    }
    if (!reached(company).has(key)) {
      reached(company).add(key);
      for (const person of sending.grantAccess && hasDriveRole(item, me, 'manager') ? withoutAccess(item, room) : []) {
        item.grants.set(person, { id: nextDriveId(company), person, role: 'viewer' });
      }
      shareInRoom(company, item, room, me, sending.note);
    }
    sent.push({ room_id: roomId });
  }
  return { sent, refused };
}
