/*
 * Checks in a table which menu actions an item offers. Each case changes only what differs from a
 * manager's file called `Report.PDF` with full access. `offered` turns the result into one string
 * per group, so the cases also fix the order of groups and actions.
 */
import { expect, it } from 'vitest';
import type { DriveItem } from '../state/driveState';
import { aDriveItem } from '../testing/testRecords';
import { type DriveActionAccess, driveItemActions } from './driveItemActions';

/**
 * Everything is allowed here, so a case names only the rights it takes away.
 */
const all: DriveActionAccess = { online: true, write: true, destructive: true, edit: true, chat: true, zip: true };

/** Returns the actions in groups, without empty groups. Disabled actions are in brackets. */
const offered = (item: Partial<DriveItem>, access: Partial<DriveActionAccess> = {}) =>
  driveItemActions(aDriveItem('1', { name: 'Report.PDF', role: 'manager', ...item }), { ...all, ...access })
    .map((group) => group.map(({ id, disabled }) => (disabled ? `(${id})` : id)).join(' '))
    .filter(Boolean);

// A row holds the title, the changes to the item, the changes to the access and the expected
// groups. The first row also shows that an upper-case extension counts as editable, since
// `Report.PDF` gets `edit_local`.
it.each<[string, Partial<DriveItem>, Partial<DriveActionAccess>, string[]]>([
  [
    'all actions to a manager',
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
    'no changes to a viewer',
    { role: 'viewer', can_preview: false },
    {},
    ['(preview) download copy_link', 'send_to_chat', 'versions open_web', 'copy'],
  ],
  [
    'neither a preview nor a download of a file whose malware scan is not finished',
    { role: 'editor', scan_status: 'pending' },
    {},
    ['copy_link', 'send_to_chat', 'versions open_web', 'rename move', 'move_trash'],
  ],
  [
    'no editing on this computer for a file of an unknown type',
    { name: 'notes.pages', role: 'editor' },
    { destructive: false, chat: false },
    ['preview download copy_link', 'versions open_web', 'rename move copy'],
  ],
  ['to restore an item from the trash', { deleted_at: 'x', restorable: true }, {}, ['restore', 'open_web']],
  [
    'only actions that need no server while offline',
    { url: 'https://a.example' },
    { online: false },
    ['copy_link', '(open_web)'],
  ],
  [
    'to download a folder if zips are enabled',
    { kind: 'folder' },
    {},
    ['download copy_link', 'share', 'open_web', 'rename move copy', 'move_trash'],
  ],
  [
    'no download of a folder if zips are disabled',
    { kind: 'folder', role: 'viewer' },
    { zip: false },
    ['copy_link', 'open_web', 'copy'],
  ],
])('in the menu of a file or folder, offers %s', (_who, item, access, expected) => {
  // The whole list is compared, so an action that is offered by mistake fails the test just like a
  // missing one.
  expect(offered(item, access)).toEqual(expected);
});
