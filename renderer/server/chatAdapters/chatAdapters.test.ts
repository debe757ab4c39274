// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';
import { log } from '../../foundation/log/log';
import { chatAdapters } from './chatAdapters';
import { toMemberImportPreview } from './memberImport';
import { messageExtrasOf, toScheduledMessage } from './messageExtras';
import { chatPayload, messagePayload } from './testRecords';
import { toCard } from './toCard';

/**
 * A field with one of these values must cause no error. Converting some of them to a string or number without checking
 * their type would throw.
 */
const hostileValues: unknown[] = [{ toString: 1, valueOf: 1 }, [{ id: {} }, null, 4], '\u0000', -1, true, ''];

/**
 * A payload with the fields of chats, messages and list rows together, so that one object can be
 * given to every adapter. The test replaces one field at a time, which takes an adapter past its
 * first checks to the field in question.
 */
const blocks = {
  ...chatPayload(),
  ...messagePayload(),
  poll: {},
  transcript: {},
  escalation: {},
  push_to_talk: 1,
  card: {},
  metadata: {},
  forwarded_from: {},
  link_preview: {},
  drive_file: {},
  ai_affordances: {},
  mention_channels: [],
  reaction_data: [],
  parent_thread: {},
  root: messagePayload(),
  room: null,
  latest_replies: [],
  message: null,
  user: {},
  rows: [],
  url: '',
  other_user_avatar_url: '',
  discarded_by: {},
  participants: [],
};

it('no adapter throws an error, whatever value a field has', () => {
  vi.spyOn(log, 'warn').mockImplementation(() => {});
  const { roomFieldsOf: _page, isChannelChat: _own, ...adapters } = chatAdapters;
  // Functions that aren't members of `chatAdapters` are added by hand. A new one must be added
  // here to be tested.
  const all = { ...adapters, toCard, messageExtrasOf, toScheduledMessage, toMemberImportPreview };
  for (const [name, adapt] of Object.entries(all)) {
    for (const value of hostileValues) {
      // Each value is first passed as the whole payload, then as a single field of it.
      expect(() => adapt(value as never), `${name} of ${JSON.stringify(value)}`).not.toThrow();
      for (const member of Object.keys(blocks)) {
        // Modules run in strict mode, so an adapter that assigns to a member of the frozen payload
        // throws and fails the test. Nested objects aren't frozen.
        const payload = Object.freeze({ ...blocks, [member]: value });
        expect(() => adapt(payload as never), `${name} with ${member}`).not.toThrow();
      }
    }
  }
});
