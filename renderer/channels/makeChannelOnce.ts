import { whileSignedIn } from '../foundation/session/sessionLife';
import type { AppThunk } from '../foundation/store/store';
import { answered } from '../server/answered';
import { type Payload, textOrEmpty, toWholeNumber } from '../server/chatAdapters/valueRules';
import { chatService } from '../server/chatService/chatService';
import type { Token } from '../server/chatService/serviceAnswers';
import { postOrFind } from '../server/lostAnswers/postOrFind';

interface MadeChannel {
  room?: unknown;
  [fact: string]: unknown;
}

const wordsOf = (name: unknown): string[] =>
  textOrEmpty(name)
    .toLowerCase()
    .split(/[\s_-]+/)
    .filter(Boolean);

/** Servers may write small letters and dashes where somebody typed capitals and blanks. */
const plain = (name: unknown): string => wordsOf(name).join('-');

const longest = (words: readonly string[]): string =>
  words.reduce((one, other) => (other.length > one.length ? other : one), '');

/**
 * Has the server make a channel, and finds it there when only the answer was lost: a second try would make another one, or
 * hear that the name is taken.
 */
export const makeChannelOnce =
  (name: string, post: (token: Token) => Promise<MadeChannel | null | undefined>): AppThunk<Promise<MadeChannel>> =>
  (_dispatch, getState) => {
    const token = () => getState().auth.sessionId;
    return postOrFind<MadeChannel, Set<number | null>>({
      key: `channel ${plain(name)}`,
      isWanted: whileSignedIn(getState),
      post: async () => answered(await post(token())),
      known: () => new Set([...getState().chats.byId.rows()].map(({ teamId }) => teamId)),
      async find(known) {
        const { rooms } = answered(await chatService.listRooms(token(), { q: longest(wordsOf(name)) }));
        const isIt = (room: Payload) => plain(room.name) === plain(name) && !known.has(toWholeNumber(room.id));
        const room = (rooms as readonly Payload[]).find(isIt);
        return room ? { room } : null;
      },
    });
  };
