import { whileSignedIn } from '../foundation/session/sessionLife';
import type { AppThunk } from '../foundation/store/store';
import { answered } from '../server/answered';
import { type Payload, textOrEmpty, toMillis, toWholeNumber } from '../server/chatAdapters/valueRules';
import { chatService } from '../server/chatService/chatService';
import type { Token } from '../server/chatService/serviceAnswers';
import { postOrFind } from '../server/lostAnswers/postOrFind';
import { sendOrFind } from '../server/lostAnswers/sendOrFind';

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

/** How far the clocks of this machine and the server may lie apart. */
const CLOCKS_APART_MS = 60_000;

/**
 * Has the server make a channel, and finds it there when only the answer was lost: a second try would make another one, or
 * hear that the name is taken.
 */
export const makeChannelOnce =
  (name: string, post: (token: Token) => Promise<MadeChannel | null | undefined>): AppThunk<Promise<MadeChannel>> =>
  (_dispatch, getState) => {
    const token = () => getState().auth.sessionId;
    const since = Date.now() - CLOCKS_APART_MS;
    const find = async (isIt: (room: Payload) => boolean) => {
      const { rooms } = answered(await chatService.listRooms(token(), { q: longest(wordsOf(name)) }));
      const room = (rooms as readonly Payload[]).find((each) => plain(each.name) === plain(name) && isIt(each));
      return room ? { room } : null;
    };
    const isJustMade = ({ created_by_id: by, created_at: at }: Payload) =>
      String(by) === String(getState().auth.currentUserId) && toMillis(at) > since;
    return postOrFind<MadeChannel, Set<number | null>>({
      key: `channel ${plain(name)}`,
      isWanted: whileSignedIn(getState),
      // The browser sends a request again when its connection breaks: the name may be taken by this very channel.
      post: () =>
        sendOrFind(
          async () => answered(await post(token())),
          () => find(isJustMade),
        ),
      known: () => new Set([...getState().chats.byId.rows()].map(({ teamId }) => teamId)),
      find: (known) => find(({ id }) => !known.has(toWholeNumber(id))),
    });
  };
