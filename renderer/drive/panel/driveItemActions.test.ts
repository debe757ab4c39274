import { expect, it } from 'vitest';
import type { DriveItem } from '../state/driveState';
import { aDriveItem } from '../testing/testRecords';
import { type DriveActionAccess, driveItemActions } from './driveItemActions';

const all: DriveActionAccess = { online: true, write: true, destructive: true, edit: true, chat: true, zip: true };

/** Returns the actions in groups, without empty groups. Disabled actions are in brackets. */
const offered = (item: Partial<DriveItem>, access: Partial<DriveActionAccess> = {}) =>
  driveItemActions(aDriveItem('1', { name: 'Report.PDF', role: 'manager', ...item }), { ...all, ...access })
    .map((group) => group.map(({ id, disabled }) => (disabled ? `(${id})` : id)).join(' '))
    .filter(Boolean);

it.each<[string, Partial<DriveItem>, Partial<DriveActionAccess>, string[]]>([
  [
    'a manager everything',
    {},
    {},
    [
      'preview download copy_link',
      'share send_to_chat',
      'edit_local versions open_web',
      'rename move copy',
      'move_trash',
    ],
  ],
  [
    'a viewer no change of it',
    { role: 'viewer', can_preview: false },
    {},
    ['(preview) download copy_link', 'send_to_chat', 'versions open_web', 'copy'],
  ],
  [
    'an editor nothing of what the scan holds',
    { role: 'editor', scan_status: 'pending' },
    {},
    ['copy_link', 'send_to_chat', 'versions open_web', 'rename move', 'move_trash'],
  ],
  [
    'no program for every kind',
    { name: 'notes.pages', role: 'editor' },
    { destructive: false, chat: false },
    ['preview download copy_link', 'versions open_web', 'rename move copy'],
  ],
  ['the way back from the trash', { deleted_at: 'x', restorable: true }, {}, ['restore', 'open_web']],
  ['offline what needs no server', { url: 'https://a.example' }, { online: false }, ['copy_link', '(open_web)']],
  [
    'folders as a zip, where there are any',
    { kind: 'folder' },
    {},
    ['download copy_link', 'share', 'open_web', 'rename move copy', 'move_trash'],
  ],
  ['no folder without zips', { kind: 'folder', role: 'viewer' }, { zip: false }, ['copy_link', 'open_web', 'copy']],
])('offers %s', (_who, item, access, expected) => {
  expect(offered(item, access)).toEqual(expected);
});
