import { hasBroadcastMention } from '../../foundation/messageText/mentionMarkup';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { AttachmentItem } from '../../server/chatAdapters/records';
import { confirmAckIfNeeded, mustConfirmAck } from '../confirm/confirmAckIfNeeded';
import { confirmBroadcastIfNeeded } from '../confirm/confirmBroadcastIfNeeded';
import { offerFormatBeforeSend } from '../formatOffer/offerFormatBeforeSend';
import { forgetSend, keepSend } from '../kept/keptSends';
import { giveBack } from './giveBack';
import type { SendArguments } from './SendArguments';
import { sendMessageAsync } from './sendMessageAsync';
import { placeKeyOf } from './sendPlace';
import { clientUuidFor } from './takenBack';

/** What a person wrote in the box of a chat or a thread. */
interface WrittenMessage extends Omit<SendArguments, 'attachments'> {
  message: string;
  items: readonly AttachmentItem[];
}

/** The places about whose message a question is open. */
const asked = new Set<string>();
atSessionEnd(() => asked.clear());

/** Until the question is answered, the next message of the place waits in its box. */
export const isAskingAbout = (placeKey: string): boolean => asked.has(placeKey);

/** What becomes of a message once the questions about it are answered. */
interface Decision extends Pick<SendArguments, 'message' | 'ackType'> {
  isAgreed: boolean;
}

/** Asks what there is to ask about a message; null without a question. */
const askBefore =
  ({ message, teamId, ackType }: WrittenMessage): AppThunk<Promise<Decision> | null> =>
  (dispatch) => {
    const offer = dispatch(offerFormatBeforeSend({ body: message }));
    if (!offer && !(teamId && hasBroadcastMention(message)) && !mustConfirmAck(ackType)) return null;
    const ask = async (): Promise<Decision> => {
      const decision = await offer;
      if (decision?.send === false) return { isAgreed: false };
      const body = decision?.formatted ?? message;
      if (teamId && !(await dispatch(confirmBroadcastIfNeeded({ roomId: teamId, body })))) return { isAgreed: false };
      // The warning is about the switch alone: whoever doesn't want that gets the message back without it.
      if (!(await dispatch(confirmAckIfNeeded(ackType)))) return { isAgreed: false, ackType: '' };
      return { isAgreed: true, message: body };
    };
    return ask();
  };

/**
 * Sends what was written, wherever the person goes meanwhile. From the first moment on it is a copy that belongs to its
 * place: the caller empties the box at once, and what doesn't go out comes back there.
 */
export const sendWritten =
  (written: WrittenMessage): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { items, ...rest } = written;
    const args: SendArguments = { ...rest, attachments: items.map(({ fileObj }) => fileObj) };
    const isGif = args.msgSubType === 'GIF';
    const clientUuid = clientUuidFor(args);
    const stillSignedIn = whileSignedIn(getState);
    const answer = isGif ? null : dispatch(askBefore(written));
    let isAgreed = true;
    if (answer) {
      const placeKey = placeKeyOf(args);
      asked.add(placeKey);
      keepSend(args, { clientUuid, createdAt: Date.now() }, 'held');
      const { isAgreed: isWanted, ...changed } = await answer;
      // The message waits for the next sign-in.
      if (!stillSignedIn()) return;
      asked.delete(placeKey);
      isAgreed = isWanted;
      Object.assign(args, changed);
    }
    const isShown = isAgreed && (await dispatch(sendMessageAsync(args, clientUuid)));
    if (isShown || isGif || !stillSignedIn()) return;
    dispatch(giveBack(args, clientUuid));
    forgetSend(clientUuid, args);
  };
