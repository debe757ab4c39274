import { whileSignedIn } from '../foundation/session/sessionLife';
import type { AppThunk } from '../foundation/store/store';
import { flag, type Payload, textOrEmpty, toMillis, toWholeNumber } from '../server/chatAdapters/valueRules';
import { chatService } from '../server/chatService/chatService';
import type { Token } from '../server/chatService/serviceAnswers';
import { postOrFind } from '../server/lostResponses/postOrFind';
import { sendOrFind } from '../server/lostResponses/sendOrFind';
import { requireResponse } from '../server/requireResponse';
import { memberIdsOf } from './memberIdsOf';

interface MadeChannel {
  room?: unknown;
  [fact: string]: unknown;
}

const wordsOf = (name: unknown): string[] =>
  textOrEmpty(name)
    .toLowerCase()
    .split(/[\s_-]+/)
    .filter(Boolean);

/**
 * Converts a name to small letters and dashes, for example "Pay talk" to "pay-talk", because some servers store it like
 * that.
 */
const plain = (name: unknown): string => wordsOf(name).join('-');

export const isSameChannelName = (one: unknown, other: unknown): boolean => plain(one) === plain(other);

const longest = (words: readonly string[]): string =>
  words.reduce((one, other) => (other.length > one.length ? other : one), '');

/** Milliseconds by which the clocks of this computer and the server can differ. */
const CLOCKS_APART_MS = 60_000;

/** Identifies the requested channel among others with the same name. */
interface Asked {
  name: string;
  isPublic?: boolean;
  /** The requested members. Null when they come from a group whose members only the server knows. */
  people: readonly unknown[] | null;
}

/**
 * Creates a channel. If the response was lost, looks for a new channel with the same name and members, because a second
 * request could create a duplicate.
 */
export const makeChannelOnce =
  (
    { name, isPublic, people }: Asked,
    post: (token: Token) => Promise<MadeChannel | null | undefined>,
  ): AppThunk<Promise<MadeChannel>> =>
  (_dispatch, getState) => {
    const token = () => getState().auth.sessionId;
    const ownId = Number(getState().auth.currentUserId);
    const since = Date.now() - CLOCKS_APART_MS;
    const known = new Set([...getState().chats.byId.rows()].map(({ teamId }) => teamId));
    const hasThosePeople = async (roomId: number) => {
      if (!people) return true;
      const asked = new Set([ownId, ...people.map(Number)]);
      const there = new Set([ownId, ...(await memberIdsOf(token(), roomId))]);
      return there.size === asked.size && [...there].every((id) => asked.has(id));
    };
    const find = async (before: ReadonlySet<number | null>, isIt: (room: Payload) => boolean = () => true) => {
      const { rooms } = requireResponse(await chatService.listRooms(token(), { q: longest(wordsOf(name)) }));
      const room = (rooms as readonly Payload[]).find(
        (each) => isSameChannelName(each.name, name) && !before.has(toWholeNumber(each.id)) && isIt(each),
      );
      if (!room || (isPublic !== undefined && flag(room.is_public) !== isPublic)) return null;
      return (await hasThosePeople(Number(room.id))) ? { room } : null;
    };
    const isJustMade = ({ created_by_id: by, created_at: at }: Payload) => Number(by) === ownId && toMillis(at) > since;
    return postOrFind<MadeChannel, ReadonlySet<number | null>>({
      key: `channel ${plain(name)}`,
      isWanted: whileSignedIn(getState),
      // If the connection breaks, the browser may send the request twice. The first request then creates the channel,
      // and the second is rejected because the name is taken. So the app looks for the new channel.
      post: () =>
        sendOrFind(
          async () => requireResponse(await post(token())),
          () => find(known, isJustMade),
        ),
      known: () => known,
      find,
    });
  };
