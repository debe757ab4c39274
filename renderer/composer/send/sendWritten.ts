import { hasBroadcastMention } from '../../foundation/messageText/mentionMarkup';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { AttachmentItem } from '../../server/chatAdapters/records';
import { confirmAckIfNeeded, mustConfirmAck } from '../confirm/confirmAckIfNeeded';
import { confirmBroadcastIfNeeded } from '../confirm/confirmBroadcastIfNeeded';
import { offerFormatBeforeSend } from '../formatOffer/offerFormatBeforeSend';
import { deleteSavedSend, saveSend } from '../unsent/savedSends';
import { clientUuidFor } from './returnedMessage';
import { returnForResend } from './returnToComposer';
import type { SendArguments } from './SendArguments';
import { sendMessageAsync } from './sendMessageAsync';
import { placeKeyOf } from './sendPlace';

interface WrittenMessage extends Omit<SendArguments, 'attachments'> {
  message: string;
  items: readonly AttachmentItem[];
}

/** Keys of the chats and threads in which a message is waiting for the user's confirmation. */
const asked = new Set<string>();
atSessionEnd(() => asked.clear());

/** True while the user is being asked to confirm a message. The next message must wait in the composer. */
export const isUserConfirming = (placeKey: string): boolean => asked.has(placeKey);

/** The user's answers to the questions before a message is sent. */
interface Decision extends Pick<SendArguments, 'message' | 'ackType'> {
  isAgreed: boolean;
}

/**
 * Asks the user to confirm a message if necessary, for example when it mentions the whole room. Null when there is
 * nothing to ask.
 */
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
      // If the user doesn't confirm the Important or read receipt setting, the message returns to the composer without
      // this setting.
      if (!(await dispatch(confirmAckIfNeeded(ackType)))) return { isAgreed: false, ackType: '' };
      return { isAgreed: true, message: body };
    };
    return ask();
  };

/**
 * Sends a message after the user has confirmed it, if that is necessary. The caller must clear the composer. A message
 * that never appears in the chat or thread returns to the composer, unless it is a GIF.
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
      saveSend(args, { clientUuid, createdAt: Date.now() }, 'held');
      const { isAgreed: isWanted, ...changed } = await answer;
      // After a sign-out, the message stays stored for the next sign-in.
      if (!stillSignedIn()) return;
      asked.delete(placeKey);
      isAgreed = isWanted;
      Object.assign(args, changed);
    }
    const isShown = isAgreed && (await dispatch(sendMessageAsync(args, clientUuid)));
    if (isShown || isGif || !stillSignedIn()) return;
    dispatch(returnForResend(args, clientUuid));
    deleteSavedSend(clientUuid, args);
  };
