import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { describeFailure, failureWords, toServerRefusal } from '../../server/chatAdapters/failures';
import { toPoll } from '../../server/chatAdapters/messageExtras';
import type { Poll } from '../../server/chatAdapters/records';
import { closePoll, createPoll, type NewPoll, votePoll } from '../../server/chatService/composerExtras';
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
import { findMessageByServerId, ingestCreatedMessage, patchMessageByServerId } from '../send/messageByServerId';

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

export const closePollDialog = (): AppThunk => (dispatch, getState) => {
  if (!getState().composer.poll?.submitting) dispatch(pollDialogClosed());
};

/** The key of what is missing in a poll; null when it can be posted. */
function faultOf(question: string, options: readonly string[]): string | null {
  if (!question) return 'chat_poll_question_needed';
  if (options.length < POLL_MIN_OPTIONS) return 'chat_poll_two_options';
  if (options.length > POLL_MAX_OPTIONS) return 'chat_poll_ten_options';
  const different = new Set(options.map((option) => option.toLowerCase()));
  return different.size < options.length ? 'chat_poll_distinct_options' : null;
}

/** Posts the poll of the open dialog. */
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
    try {
      const { allowMultiple } = draft;
      const answer = await createPoll(getState().auth.sessionId, dialog.roomId, { question, options, allowMultiple });
      if (!stillSignedIn()) return false;
      if (!answer) return refuse(translator.__('something_went_wrong'));
      dispatch(ingestCreatedMessage(dialog.roomId, answer.message));
    } catch (failure) {
      if (!stillSignedIn()) return false;
      // The server has it and will push it.
      if (toServerRefusal(failure).code !== 'still_sending') {
        log.warn('[composer/poll-create]', describeFailure(failure));
        return refuse(failureWords(failure));
      }
    }
    dispatch(pollDialogClosed());
    return true;
  };

/** Changes a poll that stands in a message, once at a time, and shows what the server has made of it. */
const changePoll =
  (
    { roomId, serverId, poll }: PollAddress,
    tag: string,
    change: (token: string | null) => Promise<{ poll?: unknown } | undefined>,
  ): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const { id: pollId } = poll;
    if (poll.closed || getState().composer.pollBusy.includes(pollId)) return false;
    const stillSignedIn = whileSignedIn(getState);
    dispatch(pollBusyStarted(pollId));
    try {
      const answer = await change(getState().auth.sessionId);
      if (!stillSignedIn()) return false;
      const changed = toPoll(answer?.poll);
      if (changed) dispatch(patchMessageByServerId(roomId, serverId, { poll: changed }));
      dispatch(pollBusyFinished({ pollId }));
      return changed !== null;
    } catch (failure) {
      log.warn(tag, describeFailure(failure));
      if (stillSignedIn()) dispatch(pollBusyFinished({ pollId, error: failureWords(failure) }));
      return false;
    }
  };

/** What the person has chosen once they have clicked an option: a second click takes the choice back. */
function choiceAfter({ myVotes, allowMultiple }: Poll, index: number): number[] {
  const others = allowMultiple ? myVotes.filter((vote) => vote !== index) : [];
  const isTakenBack = allowMultiple ? myVotes.includes(index) : myVotes.length === 1 && myVotes[0] === index;
  return isTakenBack ? others : [...others, index].sort((one, other) => one - other);
}

export const votePollAsync = (address: PollAddress, optionIndex: number): AppThunk<Promise<boolean>> =>
  changePoll(address, '[composer/poll-vote]', (token) =>
    votePoll(token, address.roomId, address.poll.id, choiceAfter(address.poll, optionIndex)),
  );

export const closePollAsync = (address: PollAddress): AppThunk<Promise<boolean>> =>
  changePoll(address, '[composer/poll-close]', (token) => closePoll(token, address.roomId, address.poll.id));

/** Somebody voted, or closed the poll. What goes to everybody says nothing of the person's own choice. */
export const applyPollUpdate =
  (roomId: number | string, serverId: number | string, payload: unknown): AppThunk =>
  (dispatch, getState) => {
    const poll = toPoll(payload);
    if (!poll) return;
    const stored = findMessageByServerId(getState(), roomId, serverId)?.poll;
    const myVotes = stored?.id === poll.id ? stored.myVotes : poll.myVotes;
    dispatch(patchMessageByServerId(roomId, serverId, { poll: { ...poll, myVotes } }));
  };
