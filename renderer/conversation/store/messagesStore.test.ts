// @vitest-environment jsdom
import { beforeEach, describe, expect, it } from 'vitest';
import { findMessageKeyByServerId } from '../../foundation/messageText/findMessageKeyByServerId';
import { withoutReaction, withReaction } from '../../foundation/messageText/reactionChanges';
import { store } from '../../foundation/store/store';
import { aChat, aMessage } from '../../server/chatAdapters/testRecords';
import { createMessageRecord, makeRepliedMessage } from './createMessageRecord';
import { findMessageByServerId } from './findMessageByServerId';

const { dispatch } = store;
const message = (key: string) => store.getState().messages.byId.get(key);

// The tests share one store, so messages left by one test could otherwise affect the next.
beforeEach(() => {
  dispatch({ type: 'navigation/resetStates' });
});

describe('the message store', () => {
  it('finds a message by its server ID, also after its key or its fields have changed', () => {
    const find = (serverId: number) => findMessageByServerId(store.getState(), 5, serverId)?.id;
    dispatch({ type: 'ADD_MESSAGE', message: aMessage({ id: 'pending_x', serverId: null, createdAt: 12 }) });
    dispatch({ type: 'MESSAGE_PANEL_REPLACE_MESSAGE_ID', oldMessageId: 'pending_x', newMessageId: '5_12_77' });
    expect(message('pending_x')).toBeUndefined();
    expect(message('5_12_77')).toMatchObject({ id: '5_12_77', createdAt: 12, serverId: null });
    // The new key ends in 77, but the index uses the field `serverId`, which is still null. The
    // message can be found only after the update below sets it.
    expect(find(77)).toBeUndefined();
    dispatch({ type: 'UPDATE_MESSAGE', message: { id: '5_12_77', serverId: 77 } });
    // This message has no `teamId`, yet it must be found in room 5, so its address has to get the
    // room from something else.
    dispatch({ type: 'ADD_MESSAGE', message: aMessage({ id: 'older', serverId: 78, teamId: null }) });
    expect([find(77), find(78)]).toEqual(['5_12_77', 'older']);
    // Unloading must also clear the index, or a search would still lead to the removed keys.
    dispatch({ type: 'MESSAGE_PANEL_DELETE_MESSAGES', messageIds: ['5_12_77', 'older'] });
    expect([find(77), find(78)]).toEqual([undefined, undefined]);
  });

  it('finds the key of a message by its server ID, even if the message itself is not loaded', () => {
    // Only `odd` is loaded below. The other two keys exist just in the chat's list.
    dispatch({ type: 'ADD_CHATS', chats: { G5: aChat({ messageIds: ['pending_99', '5_1_99', 'odd'] }) } });
    dispatch({ type: 'ADD_MESSAGE', message: aMessage({ id: 'odd', serverId: 98 }) });
    const find = (serverId: number | null) => findMessageKeyByServerId(store.getState(), 'G5', serverId);
    // 99 is read from the key `5_1_99`, and `pending_99` must not match although it comes first
    // and ends in the same number. 98 doesn't appear in any key, so it can only be found through
    // the loaded message. 97 and null match nothing.
    expect([find(99), find(98), find(97), find(null)]).toEqual(['5_1_99', 'odd', null, null]);
  });
});

describe('creating messages from incomplete data', () => {
  it('fills in default values for the missing fields of a message', () => {
    expect(createMessageRecord({ id: 'a' })).toMatchObject({
      msgType: 'U',
      message: '',
      createdAt: null,
      attachment: {},
      attachments: [],
      reactions: [],
      isDelivered: null,
      downloadProgress: 0,
    });
    // Null leaves the property out entirely, while an empty list is kept.
    expect(createMessageRecord({ id: 'a', mentionChannels: null })).not.toHaveProperty('mentionChannels');
    expect(createMessageRecord({ id: 'a', mentionChannels: [] }).mentionChannels).toEqual([]);
    // The three kinds of conversion: a numeric string becomes a number, an empty chat ID becomes
    // null, and a server ID of 0 is kept.
    expect(createMessageRecord({ id: 'a', createdAt: '1700', chatId: '', serverId: 0 })).toMatchObject({
      createdAt: 1700,
      chatId: null,
      serverId: 0,
    });
  });

  it('creates a quote only if the time of the quoted message is known', () => {
    expect(makeRepliedMessage({ id: 1, message: 'x' })).toBeNull();
    expect(makeRepliedMessage({ createdAt: 5, message: 'x' })?.attachment).toBeNull();
    // The ID is enough to create an attachment. The missing texts become empty strings.
    expect(makeRepliedMessage({ createdAt: 5, attachmentId: 3 })?.attachment).toEqual({
      id: 3,
      name: '',
      previewUrl: '',
      contentType: '',
    });
  });
});

describe('reactions of a message', () => {
  const A = { key: 'A', user_ids: [1] };
  const C = { key: 'C', user_ids: [2] };
  // Person 1, who has already given `A`, now gives `B` at position 1, between `A` and `C`.
  const add = { key: 'B', person: 1, index: 1, isOnlyOne: false };

  // Each row has a name, the reactions before, the reaction to add and the expected result. Null
  // instead of a reaction means that person 1 takes back `B`. With `isOnlyOne`, person 1 loses
  // `A`, but `A` stays in the list without users, so the other reactions don't move.
  it.each([
    ['inserts a new reaction at its position', [A, C], add, ['A1', 'B1', 'C2']],
    ['adds the user to an existing reaction', [A, C], { ...add, key: 'C' }, ['A1', 'C2+1']],
    ['counts each person only once', [A, C], { ...add, key: 'A', index: 0 }, ['A1', 'C2']],
    [
      'keeps the position of the reaction that the user has replaced',
      [A, C],
      { ...add, isOnlyOne: true },
      ['A', 'B1', 'C2'],
    ],
    ['removes a reaction that nobody has given', [{ key: 'A', user_ids: [] }, C], null, ['C2']],
    ['removes the reaction of one person', [A, { key: 'B', user_ids: [1, 2] }], null, ['A1', 'B2']],
  ])('changes the reactions of a message: %s', (_name, reactions, added, result) => {
    const changed = added ? withReaction(reactions, added) : withoutReaction(reactions, 'B', 1);
    // Writes each reaction as its key and its users, so `C2+1` means that users 2 and 1 gave `C`,
    // and a bare `A` has no users left.
    expect(changed.map(({ key, user_ids }) => `${key}${user_ids.join('+')}`)).toEqual(result);
  });
});
