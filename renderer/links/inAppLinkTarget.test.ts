// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { inAppLinkTarget } from './inAppLinkTarget';

const domain = 'acme.example.com';
/**
 * Resolves paths against the company's domain. A complete URL keeps its own host, which is how the
 * last row of the second table tests a foreign host.
 */
const targetOf = (link: string) => inAppLinkTarget(new URL(link, `https://${domain}`), { domain });

// The comparison ignores properties that a row doesn't list, such as `app` in the row for
// mentions. In the last row, the link names no item, so the parent folder 5 becomes the item ID.
it.each<[string, object]>([
  ['/apps/drive/', { kind: 'panel', app: 'drive' }],
  ['/people', { kind: 'panel', app: 'people' }],
  ['/ask_ai/messages', { kind: 'panel', app: 'ask_ai' }],
  ['/apps/chat/mentions', { kind: 'mentions' }],
  ['/apps/recorder/recordings/12', { kind: 'recording', recordingId: 12 }],
  ['/apps/ai-notepad/meetings/42', { kind: 'meeting', meetingId: '42' }],
  ['/apps/calendar?panel=invites', { kind: 'invitations' }],
  ['/apps/calendar/events/42', { kind: 'event', eventId: '42', occurrenceId: null }],
  ['/apps/calendar/events/42?occurrence_id=2024-09-06', { kind: 'event', eventId: '42', occurrenceId: '2024-09-06' }],
  ['/apps/drive/drives/3/items/9', { kind: 'drive', driveId: '3', itemId: '9' }],
  ['/apps/drive/drives/3?parent_id=5', { kind: 'drive', driveId: '3', itemId: '5' }],
])('opens the link %s in the app', (link, target) => {
  expect(targetOf(link)).toMatchObject(target);
});

// Each row breaks one rule: 042 has a leading zero, the long recording number exceeds the safe
// integers, and `from=mail` adds a second parameter to a link that allows only `panel`.
it.each([
  '/',
  '/apps/chat/rooms/12?message=7',
  '/apps/calendar?panel=week',
  '/apps/calendar?panel=invites&from=mail',
  '/apps/calendar/events/042',
  '/apps/calendar/events/42#guests',
  '/apps/calendar/events/42/edit',
  '/apps/calendar/events/42?tab=guests',
  '/apps/recorder/recordings/99999999999999999999',
  '/apps/ai-notepad/meetings/42?tab=notes',
  'https://other.example.com/apps/calendar',
])('returns null for %s, which other functions open as a chat, as a note or in the browser', (link) => {
  expect(targetOf(link)).toBeNull();
});
