// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { aChat } from '../../server/chatAdapters/testRecords';
import { nameOfChat } from './chatDisplayName';

it('names a chat after its room or the other user', () => {
  const direct = { isGroupChat: false, isChannel: false, convSubType: null, name: '' } as const;
  // The team is undefined in each case, so a group chat takes its name from `chat.name`.
  const nameOf = (chat: Parameters<typeof aChat>[0], person?: string) =>
    nameOfChat(aChat(chat), undefined, person ? ({ name: person } as never) : undefined);
  // An empty name falls back to the translated word and gets no `#`. The name of a group chat that
  // isn't a channel has no `#` either.
  expect([
    nameOf({ name: 'R&amp;D' }),
    nameOf({ name: '' }),
    nameOf({ name: 'Lunch', isChannel: false, convSubType: 'A' }),
    nameOf(direct, 'Ann'),
    nameOf({ ...direct, isNoteToSelf: true }, 'Ann'),
  ]).toEqual(['#R&D', 'Chat', 'Lunch', 'Ann', 'Ann (you)']);
});
