import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { describeFailure, failureWords, toServerRefusal } from '../../server/chatAdapters/failures';
import { toPoll } from '../../server/chatAdapters/messageExtras';
import type { Poll } from '../../server/chatAdapters/records';
import type { Payload } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import { closePoll, createPoll, type NewPoll, votePoll } from '../../server/chatService/composerExtras';
import { postOrFind } from '../../server/lostResponses/postOrFind';
import { repeatUntilKnown } from '../../server/lostResponses/sendUntilKnown';
import { requireResponse } from '../../server/requireResponse';
import { findThreadMessage } from '../../threads/threadsSlice';
import {
  POLL_MAX_OPTIONS,
  POLL_MIN_OPTIONS,
  pollBusyFinished,
  pollBusyStarted,
  pollDialogClosed,
  pollDialogOpened,
  pollSubmitFailed,
  pollSubmitStarted,
} from '../composerSlice';
import { findPosted, newestKnown } from '../send/findPosted';
import { findMessageByServerId, ingestCreatedMessage, patchMessageByServerId } from '../send/messageByServerId';
import { currentAccountKey } from '../unsent/composerDb';
import { unfinishedPolls } from './unfinishedPolls';

interface PollAddress {
  roomId: number;
  serverId: number;
  poll: Poll;
}

export const openPollDialog =
  ({ chatId, roomId }: { chatId: string | null | undefined; roomId: number | null | undefined }): AppThunk =>
  (dispatch) => {
    if (chatId && typeof roomId === 'number') dispatch(pollDialogOpened({ chatId, roomId }));
  };

/** Closes the poll dialog if it belongs to the given room, for example because the user has left this room. */
export const leavePollDialog =
  (roomId: number): AppThunk =>
  (dispatch, getState) => {
    if (getState().composer.poll?.roomId === roomId) dispatch(pollDialogClosed());
  };

/** Deletes the stored form of a poll and closes its dialog, after the poll was posted or discarded. */
const endPoll =
  (roomId: number): AppThunk =>
  (dispatch) => {
    unfinishedPolls.keep(currentAccountKey() ?? '', String(roomId), null);
    dispatch(leavePollDialog(roomId));
  };

export const closePollDialog = (): AppThunk => (dispatch, getState) => {
  const { poll } = getState().composer;
  if (poll && !poll.submitting) dispatch(endPoll(poll.roomId));
};

/** Returns the translation key of the first error in a poll. Null when it can be posted. */
function faultOf(question: string, options: readonly string[]): string | null {
  if (!question) return 'chat_poll_question_needed';
  if (options.length < POLL_MIN_OPTIONS) return 'chat_poll_two_options';
  if (options.length > POLL_MAX_OPTIONS) return 'chat_poll_ten_options';
  const different = new Set(options.map((option) => option.toLowerCase()));
  return different.size < options.length ? 'chat_poll_distinct_options' : null;
}

export const createPollAsync =
  (draft: NewPoll): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const { poll: dialog } = getState().composer;
    if (!dialog || dialog.submitting) return false;
    const refuse = (text: string) => {
      dispatch(pollSubmitFailed(text));
      return false;
    };
    const question = draft.question.trim();
    const options = draft.options.map((option) => option.trim()).filter(Boolean);
    const fault = faultOf(question, options);
    if (fault) return refuse(translator.__(fault));

    const stillSignedIn = whileSignedIn(getState);
    dispatch(pollSubmitStarted());
    const { roomId } = dialog;
    const isIt = ({ poll }: Payload) => {
      const posted = toPoll(poll);
      return posted?.question === question && posted.options.map(({ text }) => text).join('\n') === options.join('\n');
    };
    try {
      const message = await postOrFind({
        key: ['poll', roomId, question, ...options].join('\n'),
        isWanted: stillSignedIn,
        known: () => newestKnown(getState(), roomId),
        find: (known) => dispatch(findPosted(roomId, known, isIt)),
        async post() {
          const { allowMultiple } = draft;
          const poll = { question, options, allowMultiple };
          return requireResponse(await createPoll(getState().auth.sessionId, roomId, poll)).message;
        },
      });
      if (!stillSignedIn()) return false;
      dispatch(ingestCreatedMessage(roomId, message));
    } catch (failure) {
      if (!stillSignedIn()) return false;
      // The error code "still_sending" isn't a failure: the server already has the poll and will send it as an event.
      if (toServerRefusal(failure).code !== 'still_sending') {
        log.warn('[composer/poll-create]', describeFailure(failure));
        return refuse(failureWords(failure));
      }
    }
    dispatch(endPoll(roomId));
    return true;
  };

/**
 * Returns the latest known version of a poll. If the chat hasn't loaded the poll's message, the open thread may contain
 * it.
 */
const shownPoll = (state: RootState, roomId: number | string, serverId: number | string): Poll | null | undefined => {
  const { panel } = state.threads;
  const inThread = panel?.roomId === Number(roomId) ? findThreadMessage(panel, Number(serverId)) : undefined;
  return (findMessageByServerId(state, roomId, serverId) ?? inThread)?.poll;
};

/**
 * Sends a change of a poll to the server, and shows the result. Does nothing while another change of the same poll is
 * being sent. `myVotes` are shown at once. Otherwise, users would click again, which removes their vote.
 */
const changePoll =
  (
    { roomId, serverId, poll }: PollAddress,
    tag: string,
    change: (token: string | null) => Promise<{ poll?: unknown } | undefined>,
    myVotes: readonly number[] = poll.myVotes,
  ): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const { id: pollId } = poll;
    if (poll.closed || getState().composer.pollBusy.includes(pollId)) return false;
    const stillSignedIn = whileSignedIn(getState);
    const shown = () => shownPoll(getState(), roomId, serverId);
    const showVotes = (votes: readonly number[]) =>
      dispatch(patchMessageByServerId(roomId, serverId, { poll: { ...(shown() ?? poll), myVotes: [...votes] } }));
    dispatch(pollBusyStarted(pollId));
    if (myVotes !== poll.myVotes) showVotes(myVotes);
    const before = shown();
    try {
      // The request can be repeated, because repeating a vote or closing a poll twice changes nothing.
      const response = await repeatUntilKnown({
        tag,
        send: () => change(getState().auth.sessionId),
        isWanted: stillSignedIn,
      });
      if (!stillSignedIn()) return false;
      const changed = toPoll(response?.poll);
      const now = shown();
      // If an event has changed the poll during the request, the event is newer. In this case, only the user's own
      // votes are taken from the response, because events don't contain them.
      const newest = now && now !== before ? { ...now, myVotes: changed?.myVotes ?? now.myVotes } : changed;
      if (changed) dispatch(patchMessageByServerId(roomId, serverId, { poll: newest }));
      dispatch(pollBusyFinished({ pollId }));
      return changed !== null;
    } catch (failure) {
      log.warn(tag, describeFailure(failure));
      if (!stillSignedIn()) return false;
      if (myVotes !== poll.myVotes) showVotes(poll.myVotes);
      dispatch(pollBusyFinished({ pollId, error: failureWords(failure) }));
      return false;
    }
  };

/**
 * Returns the user's votes after a click on an option. A second click removes the vote. `known` are the votes on the
 * server.
 */
function choiceAfter({ myVotes, allowMultiple }: Poll, index: number, known: readonly number[]): number[] {
  const others = allowMultiple ? known.filter((vote) => vote !== index) : [];
  const isTakenBack = allowMultiple ? myVotes.includes(index) : myVotes.length === 1 && myVotes[0] === index;
  return isTakenBack ? others : [...others, index].sort((one, other) => one - other);
}

/**
 * Returns the user's current votes. If the poll allows several, they are loaded first. Otherwise, a new vote would
 * remove those from the user's other devices, which no event reports.
 */
async function ownVotes(token: string | null, { roomId, serverId, poll }: PollAddress): Promise<readonly number[]> {
  if (!poll.allowMultiple) return poll.myVotes;
  const message = await chatService.readOneMessage(token, roomId, serverId);
  return toPoll(message?.poll)?.myVotes ?? poll.myVotes;
}

export const votePollAsync =
  (address: PollAddress, optionIndex: number): AppThunk<Promise<boolean>> =>
  (dispatch) => {
    const { poll, roomId } = address;
    let choice: number[] | undefined;
    const vote = async (token: string | null) => {
      choice ??= choiceAfter(poll, optionIndex, await ownVotes(token, address));
      return votePoll(token, roomId, poll.id, choice);
    };
    return dispatch(changePoll(address, '[composer/poll-vote]', vote, choiceAfter(poll, optionIndex, poll.myVotes)));
  };

export const closePollAsync = (address: PollAddress): AppThunk<Promise<boolean>> =>
  changePoll(address, '[composer/poll-close]', (token) => closePoll(token, address.roomId, address.poll.id));

/**
 * Called when somebody has voted or closed the poll. The event doesn't contain the user's own votes, so the known ones
 * are kept.
 */
export const applyPollUpdate =
  (roomId: number | string, serverId: number | string, payload: unknown): AppThunk =>
  (dispatch, getState) => {
    const poll = toPoll(payload);
    if (!poll) return;
    const stored = shownPoll(getState(), roomId, serverId);
    const myVotes = stored?.id === poll.id ? stored.myVotes : poll.myVotes;
    dispatch(patchMessageByServerId(roomId, serverId, { poll: { ...poll, myVotes } }));
  };
